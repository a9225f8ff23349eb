import { useCallback, useEffect, useState } from 'react';
import { toApiFailure } from '@/core/api/apiFailure';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useVisit } from '@/core/screen/useVisit';
import { normalizeVoucherCode } from './voucherRules';
import { type Voucher, voucherService } from './voucherService';

/** The codes on the screen: the rider's own, and before them those that they have typed. */
export function useVoucherList() {
  const begin = useVisit('voucher-list');
  const [vouchers, setVouchers] = useState<Voucher[]>([]);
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
        if (isCurrent()) setVouchers((shown) => withOthers(shown.filter(isTyped), own));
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

const isTyped = ({ source }: Voucher) => source === 'MANUAL';

/** The first list, and what the second one has besides. */
function withOthers(first: Voucher[], second: Voucher[]): Voucher[] {
  const codes = new Set(first.map(({ code }) => normalizeVoucherCode(code)));
  return [...first, ...second.filter(({ code }) => !codes.has(normalizeVoucherCode(code)))];
}
