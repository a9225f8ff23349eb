export type PaymentMethod = 'CASH' | 'BANK_TRANSFER' | 'REFERRAL_WALLET';

export const PAYMENT_METHODS: readonly { key: PaymentMethod; label: string }[] = [
  { key: 'CASH', label: 'Tiền mặt' },
  { key: 'BANK_TRANSFER', label: 'Chuyển khoản' },
  { key: 'REFERRAL_WALLET', label: 'Ví thưởng' },
];

/** The name of a payment method; "" for an unknown one. */
export function paymentMethodLabel(key: string | null | undefined): string {
  if (key === 'WALLET') return 'MoMo'; // no longer offered, but old rides have it
  return PAYMENT_METHODS.find((method) => method.key === key)?.label ?? '';
}
