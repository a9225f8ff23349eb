import { useState } from 'react';
import { useServerRecord } from '@/core/screen/useServerRecord';
import type { Ride } from '@/rides/record/ride';
import type { PassThroughFeeOption } from '@/rides/service/passThroughFees';
import { rideService } from '@/rides/service/rideService';
import { keepEnteredFees, readEnteredFees } from './enteredFees';

/** The fees that the driver may add to the ride, and their amounts: those typed, or else those saved with the ride. */
export function useFeeEntries(ride: Ride, isWanted: boolean) {
  const { value, error, refreshing, refresh } = useServerRecord({
    subject: isWanted ? ride.id : null,
    async read({ signal }) {
      const [options, kept] = await Promise.all([
        rideService.passThroughFeeOptions(ride.id, signal),
        readEnteredFees(ride),
      ]);
      if (!options && hasAmounts(ride, kept)) throw new Error('The answer lacks the fees that were entered.');
      return { options: options ?? [], kept };
    },
    failure: { title: 'Chưa thể hoàn tất', text: 'Không tải được danh mục phụ phí.' },
  });
  const [entered, setEntered] = useState<Readonly<Record<string, string>>>({});
  const { options, kept } = value ?? NOTHING;

  const enter = (id: string, amount: string) => {
    if (!Number.isSafeInteger(Number(amount))) return;
    const amounts = { ...kept, ...entered, [id]: amount };
    setEntered(amounts);
    keepEnteredFees(ride, amounts);
  };
  const amountOf = ({ id, amountVnd, locked }: PassThroughFeeOption) => {
    if (locked) return String(amountVnd);
    return entered[id] ?? kept[id] ?? String(ride.passThroughFees?.find((fee) => fee.id === id)?.amountVnd ?? 0);
  };

  const amounts = Object.fromEntries(options.map((option) => [option.id, amountOf(option)]));

  return {
    options,
    amounts,
    /** In the form that the server takes. */
    lines: options.map(({ id }) => ({ id, amountVnd: Number(amounts[id]) })).filter(({ amountVnd }) => amountVnd > 0),
    enter,
    loading: refreshing || (isWanted && !value && error === null),
    /** An alert has told the driver. */
    failed: !value && error !== null,
    refresh,
  };
}

/** Whether the driver would lose money if an unreadable list of fees counted as empty. */
const hasAmounts = ({ passThroughFees }: Ride, kept: Readonly<Record<string, string>>) =>
  Object.values(kept).some((amount) => Number(amount) > 0) ||
  Boolean(passThroughFees?.some(({ amountVnd }) => amountVnd > 0));

const NOTHING: { options: PassThroughFeeOption[]; kept: Readonly<Record<string, string>> } = { options: [], kept: {} };
