import { appInfo } from '@/platform/appInfo';
import { openUrl } from '@/platform/links';

/** The banks whose apps the page can open. */
export const TOPUP_SENDER_APPS = [
  { id: 'icb', label: 'VietinBank iPay' },
  { id: 'mb', label: 'MB Bank' },
  { id: 'bidv', label: 'BIDV SmartBanking' },
  { id: 'acb', label: 'ACB ONE' },
  { id: 'ocb', label: 'OCB OMNI' },
  { id: 'tcb', label: 'Techcombank Mobile' },
  { id: 'vcb', label: 'VCB Digibank' },
  { id: 'vpb', label: 'VPBank NEO' },
  { id: 'vba', label: 'Agribank Plus' },
];

/** Opens the bank's app, without the details of the transfer. Fails if the phone cannot open it. */
export async function openTopupBankApp(id: string): Promise<void> {
  const { vietQrLinks } = appInfo.settings;
  if (typeof vietQrLinks !== 'string' || !vietQrLinks) throw new Error('This build knows no links to bank apps.');
  await openUrl(`${vietQrLinks}/pay?app=${encodeURIComponent(id)}`);
}
