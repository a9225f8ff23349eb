import type { Voucher } from './voucherService';

export type KnownTypes = Record<string, Pick<Voucher, 'discountType' | 'discountValue'>>;

/** The type of the chosen codes; null if it is not known. */
export const chosenType = (codes: string[], known: KnownTypes): Voucher['discountType'] | null =>
  codes.map((code) => known[code]?.discountType).find(Boolean) ?? null;

/**
 * The chosen codes with one more: a percentage is used alone, amounts are used together. Null if both types would be
 * mixed.
 */
export function withCode(
  codes: string[],
  { code, discountType }: Pick<Voucher, 'code' | 'discountType'>,
  known: KnownTypes,
): string[] | null {
  if (codes.some((one) => known[one] && known[one].discountType !== discountType)) return null;
  if (discountType === 'PERCENT') return [code];
  return codes.includes(code) ? codes : [...codes, code];
}
