import type { WalletAccount } from '../walletRecords';

/** The lowest minimum that a wallet may have. */
export const MIN_DRIVER_TOPUP_VND = 100_000;
export const MIN_TOPUP_AMOUNT = MIN_DRIVER_TOPUP_VND;
export const MAX_TOPUP_AMOUNT = 2_000_000;
export const TOPUP_PRESET_AMOUNTS = [100_000, 200_000, 500_000, 1_000_000, 2_000_000];

/** The driver whose wallet receives the transfer. */
export interface TopupBeneficiary {
  code: string;
  phone: string;
}

/** The digits of a typed or pasted text as a number; 0 if there are none. */
export const parseTopupAmount = (text: string): number => Number(text.replace(/[^0-9]/g, ''));

export function topupAmountError(text: string, minimum: number): string | null {
  const amount = parseTopupAmount(text);
  const least = Math.round(minimum);
  if (amount === 0 || amount < least) return `Nạp tối thiểu ${grouped(least)}đ.`;
  if (amount > MAX_TOPUP_AMOUNT) return `Nạp tối đa ${grouped(MAX_TOPUP_AMOUNT)}đ.`;
  return null;
}

const grouped = (amount: number) => String(amount).replace(/\B(?=(\d{3})+$)/g, '.');

/** The wallet's minimum for a top-up; null if it names none or an invalid one. */
export function topupMinimum({ minTopupVnd }: WalletAccount): number | null {
  return minTopupVnd != null && minTopupVnd >= MIN_TOPUP_AMOUNT ? Math.round(minTopupVnd) : null;
}

/** The amount in the form before the driver chooses one: the first preset that the wallet accepts. */
export function firstTopupAmount(wallet: WalletAccount | null): number {
  const least = (wallet && topupMinimum(wallet)) ?? MIN_TOPUP_AMOUNT;
  return TOPUP_PRESET_AMOUNTS.find((amount) => amount >= least) ?? least;
}

export const normalizeTopupContent = (content: string): string => content.trim().replace(/\s+/g, ' ').toUpperCase();

/** The driver named by a transfer's content: their code and phone number. */
export function parseTopupBeneficiary(content: string): TopupBeneficiary | null {
  const [, code, phone] = /^([A-Z0-9]{3,28}) (0[0-9]{9})$/.exec(normalizeTopupContent(content)) ?? [];
  return code ? { code, phone } : null;
}

/** The content for a driver's transfers to their own wallet; empty if the code or the number is missing or invalid. */
export function driverTopupContent(code: string | null | undefined, phone: string | null | undefined): string {
  const content = normalizeTopupContent(`${code ?? ''} ${phone ?? ''}`);
  return parseTopupBeneficiary(content) ? content : '';
}

export const topupContentError = (content: string): string | null =>
  parseTopupBeneficiary(content) ? null : 'Nhập mã tài xế và SĐT.';
