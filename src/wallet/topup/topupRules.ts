import type { WalletAccount } from '../walletRecords';

/** No wallet may ask for less at a time. */
export const MIN_DRIVER_TOPUP_VND = 100_000;
export const MIN_TOPUP_AMOUNT = MIN_DRIVER_TOPUP_VND;
export const MAX_TOPUP_AMOUNT = 2_000_000;
export const TOPUP_PRESET_AMOUNTS = [100_000, 200_000, 500_000, 1_000_000, 2_000_000];

/** The driver whose wallet a transfer fills. */
export interface TopupBeneficiary {
  code: string;
  phone: string;
}

/** The digits of what was typed or pasted, whatever stands between them; 0 without any. */
export const parseTopupAmount = (text: string): number => Number(text.replace(/[^0-9]/g, ''));

export function topupAmountError(text: string, minimum: number): string | null {
  const amount = parseTopupAmount(text);
  const least = Math.round(minimum);
  if (amount === 0 || amount < least) return `Nạp tối thiểu ${grouped(least)}đ.`;
  if (amount > MAX_TOPUP_AMOUNT) return `Nạp tối đa ${grouped(MAX_TOPUP_AMOUNT)}đ.`;
  return null;
}

const grouped = (amount: number) => String(amount).replace(/\B(?=(\d{3})+$)/g, '.');

/** The least that this wallet takes; null when it names none that can be right. */
export function topupMinimum({ minTopupVnd }: WalletAccount): number | null {
  return minTopupVnd != null && minTopupVnd >= MIN_TOPUP_AMOUNT ? Math.round(minTopupVnd) : null;
}

/** What stands in the form before the driver chooses: the first of the usual amounts that this wallet takes. */
export function firstTopupAmount(wallet: WalletAccount | null): number {
  const least = (wallet && topupMinimum(wallet)) ?? MIN_TOPUP_AMOUNT;
  return TOPUP_PRESET_AMOUNTS.find((amount) => amount >= least) ?? least;
}

export const normalizeTopupContent = (content: string): string => content.trim().replace(/\s+/g, ' ').toUpperCase();

/** Whom a transfer with this content is for: a driver's code and phone number. */
export function parseTopupBeneficiary(content: string): TopupBeneficiary | null {
  const [, code, phone] = /^([A-Z0-9]{3,28}) (0[0-9]{9})$/.exec(normalizeTopupContent(content)) ?? [];
  return code ? { code, phone } : null;
}

/** The content of a driver's own transfers; empty when the code or the number is missing. */
export function driverTopupContent(code: string | null | undefined, phone: string | null | undefined): string {
  const content = normalizeTopupContent(`${code ?? ''} ${phone ?? ''}`);
  return parseTopupBeneficiary(content) ? content : '';
}

export const topupContentError = (content: string): string | null =>
  parseTopupBeneficiary(content) ? null : 'Nhập mã tài xế và SĐT.';
