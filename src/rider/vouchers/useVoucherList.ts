import { useState } from 'react';
import { useServerRecord } from '@/core/screen/useServerRecord';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { typedVoucher } from './checkTypedCode';
import { normalizeVoucherCode } from './voucherRules';
import { type Voucher, voucherService } from './voucherService';

/** The codes on the screen: the rider's own, and before them those that they have typed. */
export function useVoucherList({ forBooking = false } = {}) {
  const list = useServerRecord({
    subject: 'voucher-list',
    read: () => voucherService.mine(),
    failure: { title: 'Chưa tải được mã khuyến mãi', text: 'Không tải được danh sách mã khuyến mãi.' },
  });
  const [typed, setTyped] = useState(forBooking ? appliedVouchers : []);
  const own = list.value ?? [];
  const first = typed.filter((voucher) => voucher.source !== 'MANUAL' || !has(own, voucher));
  return {
    vouchers: [...first, ...own.filter((voucher) => !has(first, voucher))],
    loading: list.loading && list.value === null,
    failed: list.error !== null,
    retry: list.refresh,
    /** Moves a typed code to the top of the list, even if it is one of the rider's own. */
    showFirst: (voucher: Voucher) =>
      setTyped((before) => [voucher, ...before.filter((other) => !has([voucher], other))]),
  };
}

/**
 * The codes of the booking. If they were typed, no other list has them: without this, the rider could not remove them.
 */
const appliedVouchers = () => useBookingStore.getState().vouchers.map(typedVoucher);

const has = (vouchers: Voucher[], { code }: Voucher): boolean =>
  vouchers.some((voucher) => normalizeVoucherCode(voucher.code) === normalizeVoucherCode(code));
