import { useCallback, useEffect, useState } from 'react';
import { toApiFailure } from '@/core/api/apiFailure';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useVisit } from '@/core/screen/useVisit';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { typedVoucher } from './checkTypedCode';
import { normalizeVoucherCode } from './voucherRules';
import { type Voucher, voucherService } from './voucherService';

/** The codes on the screen: the rider's own, and before them those that they have typed. */
export function useVoucherList({ forBooking = false } = {}) {
  const begin = useVisit('voucher-list');
  const [vouchers, setVouchers] = useState(forBooking ? appliedVouchers : []);
  const [loading, setLoading] = useState(true);
  const [failed, setFailed] = useState(false);

  const load = useCallback(
    async (force: boolean) => {
      const visit = begin();
      if (!visit) return;
      const { isCurrent } = visit;
      setLoading(true);
      setFailed(false);
      try {
        const own = await voucherService.mine({ force });
        if (isCurrent()) setVouchers((shown) => [...without(own, shown.filter(isTyped)), ...own]);
      } catch (error) {
        if (!isCurrent()) return;
        setFailed(true);
        const { message } = toApiFailure(error, 'Không tải được danh sách mã khuyến mãi.');
        if (message) void showQueuedAlert('Chưa tải được mã khuyến mãi', message, { isCurrent });
      }
      if (isCurrent()) setLoading(false);
    },
    [begin],
  );

  useEffect(() => {
    void load(false);
  }, [load]);

  /** Puts a code first. `own` are the rider's codes as they have just been read. */
  const showFirst = useCallback(
    (voucher: Voucher, own: Voucher[]) => setVouchers((shown) => withOthers([voucher], withOthers(own, shown))),
    [],
  );
  const retry = useCallback(() => load(true), [load]);
  return { vouchers, loading, failed, retry, showFirst };
}

/** The booking's own may have been typed earlier: in no other list, they could not be taken off. */
const appliedVouchers = () => useBookingStore.getState().vouchers.map(typedVoucher);

const isTyped = ({ source }: Voucher) => source === 'MANUAL';

/** The first list, and what the second one has besides. */
const withOthers = (first: Voucher[], second: Voucher[]) => [...first, ...without(first, second)];

function without(known: Voucher[], vouchers: Voucher[]): Voucher[] {
  const codes = new Set(known.map(({ code }) => normalizeVoucherCode(code)));
  return vouchers.filter(({ code }) => !codes.has(normalizeVoucherCode(code)));
}
