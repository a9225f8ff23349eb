import { useEffect, useEffectEvent } from 'react';
import { onSocketLifecycle } from '@/core/api/socket';
import type { DriverOnlineRecovery } from '../dispatch/onlineRecovery';
import type { HomeRecord } from './useDriverRecord';

const AGAIN_AFTER_MS = 2_000;

/** Who ended their work while the server could not hear of it stays off, and the server is told once it can. */
export function useOwedRest(
  recovery: DriverOnlineRecovery,
  { onRead, change }: Pick<HomeRecord, 'onRead' | 'change'>,
  goOffline: () => void,
): void {
  const tellServer = useEffectEvent(goOffline); // a new one with each change of the record, also with the one below

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tell = () => {
      clearTimeout(timer);
      if (recovery.owesRest) tellServer();
    };
    const stops = [
      onSocketLifecycle((kind) => {
        if (kind === 'connect') tell();
      }),
      onRead(({ driver }) => {
        if (!recovery.owesRest || !driver.isOnline) return;
        change({ isOnline: false });
        clearTimeout(timer);
        timer = setTimeout(tell, AGAIN_AFTER_MS);
      }),
    ];
    return () => {
      clearTimeout(timer);
      for (const stop of stops) stop();
    };
  }, [recovery, onRead, change]);
}
