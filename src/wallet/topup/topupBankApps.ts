import { appInfo } from '@/platform/appInfo';
import { openUrl } from '@/platform/links';

/** The banks whose apps can be opened from here. */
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

/** Opens the bank's app, with nothing of the transfer in it. Fails when the phone cannot. */
export async function openTopupBankApp(id: string): Promise<void> {
  const { vietQrLinks } = appInfo.settings;
  if (typeof vietQrLinks !== 'string' || !vietQrLinks) throw new Error('This build knows no links to bank apps.');
  await openUrl(`${vietQrLinks}/pay?app=${encodeURIComponent(id)}`);
}
