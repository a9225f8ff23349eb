import { useCallback, useEffect, useMemo, useState } from 'react';
import { serverDate } from '@/core/api/serverClock';
import { useAppActive } from '@/core/screen/useAppActive';
import { minScheduleAt } from '@/rides/schedule/schedulePolicy';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { knownBookingPolicy } from './bookingPolicy';

const LOOK_MS = 10_000;

export interface PickupTime {
  /** The chosen time is too soon by now, or has passed. */
  isMissed: boolean;
  /** Checks this again, at the moment of a press. */
  checkMissed(): boolean;
}

/** Whether the chosen pickup time can still be booked: it may become too soon while the form is open. */
export function usePickupTime(): PickupTime {
  const scheduledAt = useBookingStore((draft) => draft.scheduledAt);
  const isAppActive = useAppActive();
  const [missed, setMissed] = useState<Date | null>(null);

  const checkMissed = useCallback(() => {
    const isMissed = scheduledAt !== null && scheduledAt < minScheduleAt(serverDate(), knownBookingPolicy());
    setMissed(isMissed ? scheduledAt : null);
    return isMissed;
  }, [scheduledAt]);

  useEffect(() => {
    if (!scheduledAt || !isAppActive) return;
    checkMissed();
    const timer = setInterval(checkMissed, LOOK_MS);
    return () => clearInterval(timer);
  }, [scheduledAt, isAppActive, checkMissed]);

  const isMissed = scheduledAt !== null && missed === scheduledAt;
  return useMemo(() => ({ isMissed, checkMissed }), [isMissed, checkMissed]);
}
