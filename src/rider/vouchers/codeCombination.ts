import type { Voucher } from './voucherService';

export type KnownTypes = Record<string, Pick<Voucher, 'discountType' | 'discountValue'>>;

/** The kind of the codes that are chosen; none as long as no code's kind is known. */
export const chosenType = (codes: string[], known: KnownTypes): Voucher['discountType'] | null =>
  codes.map((code) => known[code]?.discountType).find(Boolean) ?? null;

/** The choice with one more code: a percentage alone, amounts together. Null when the two kinds would mix. */
export function withCode(
  codes: string[],
  { code, discountType }: Pick<Voucher, 'code' | 'discountType'>,
  known: KnownTypes,
): string[] | null {
  if (codes.some((one) => known[one] && known[one].discountType !== discountType)) return null;
  if (discountType === 'PERCENT') return [code];
  return codes.includes(code) ? codes : [...codes, code];
}
