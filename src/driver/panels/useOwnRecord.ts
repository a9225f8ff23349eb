import { useCallback, useEffect, useState } from 'react';
import { type ApiFailure, toApiFailure } from '@/core/api/apiFailure';
import { useAppActive } from '@/core/screen/useAppActive';
import { useVisit } from '@/core/screen/useVisit';
import { useLatest } from '@/platform/useLatest';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { driverService } from '@/rides/service/driverService';

export type RecordChange = (driver: DriverProfile) => DriverProfile;

/** The driver's record for a page that shows and changes it: read at each return to the page and to the app. */
export function useOwnRecord(subject: string, failureText: string) {
  const begin = useVisit(subject);
  const isActive = useAppActive();
  const [driver, setDriver] = useState<DriverProfile | null>(null);
  const [failure, setFailure] = useState<ApiFailure | null>(null);
  const [reading, setReading] = useState(true);

  const read = useCallback(async () => {
    const visit = begin();
    if (!visit) return;
    setReading(true);
    try {
      const record = await driverService.getMe({ signal: visit.signal });
      if (!visit.isCurrent()) return;
      setDriver(record);
      setFailure(null);
    } catch (error) {
      if (!visit.isCurrent()) return;
      setFailure(toApiFailure(error, failureText));
    }
    setReading(false);
  }, [begin, failureText]);

  useEffect(() => {
    if (isActive) void read();
  }, [isActive, read]);

  const latest = useLatest({ read, reading });
  return {
    driver,
    /** What went wrong last, until the record has been read again. */
    failure,
    reading,
    read: useCallback(() => latest.current.read(), [latest]),
    fail: setFailure,

    /** Takes in what the server has confirmed. A read under way may not know it yet, and begins anew. */
    update(change: RecordChange) {
      setDriver((known) => known && change(known));
      if (latest.current.reading) void latest.current.read();
    },
  };
}
