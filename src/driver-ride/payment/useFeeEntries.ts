import { useState } from 'react';
import { useScreenRead } from '@/core/screen/useScreenRead';
import { dongDigitsOf } from '@/core/text/typedNumbers';
import type { Ride } from '@/rides/record/ride';
import type { PassThroughFeeOption } from '@/rides/service/passThroughFees';
import { rideService } from '@/rides/service/rideService';

const READ_FAILED = { title: 'Chưa thể hoàn tất', text: 'Không tải được danh mục phụ phí.' };

/** The fees that the driver may add to the ride, and the amounts so far: entered, else those that the ride has. */
export function useFeeEntries(ride: Ride, isWanted: boolean) {
  const { value, loading, refreshing, failed, refresh } = useScreenRead(
    `fees:${isWanted ? ride.id : ''}`,
    async ({ signal }) => (isWanted ? rideService.passThroughFeeOptions(ride.id, signal) : []),
    READ_FAILED,
  );
  const [entered, setEntered] = useState<Readonly<Record<string, string>>>({});
  const options = value ?? NO_OPTIONS;

  const enter = (id: string, text: string) => {
    const amount = dongDigitsOf(text).replace(/^0+(?=[0-9])/, '');
    if (Number.isSafeInteger(Number(amount))) setEntered({ ...entered, [id]: amount });
  };
  const amountOf = ({ id, amountVnd, locked }: PassThroughFeeOption) => {
    if (locked) return String(amountVnd);
    return entered[id] ?? String(ride.passThroughFees?.find((fee) => fee.id === id)?.amountVnd ?? 0);
  };

  return {
    options,
    amounts: Object.fromEntries(options.map((option) => [option.id, amountOf(option)])),
    enter,
    loading: loading || refreshing,
    /** The driver has been told of it. */
    failed: failed && !value,
    refresh,
  };
}

const NO_OPTIONS: PassThroughFeeOption[] = [];
