import { useContext, useEffect, useState } from 'react';
import { getSocket, onSocketLifecycle } from '@/core/api/socket';
import { isOffline, onConnectionChange } from '@/core/network/connectionMonitor';
import { StartupScreenLayout } from '@/core/screen/startupLayout';
import { appState, onAppState } from '@/platform/appState';

const LOST_AFTER_MS = 5_000; // most connections are back within a second or two

/** Whether no offer can reach the driver: the phone is offline, or the socket has been away for some seconds. */
export function useLineLost(): boolean {
  const isStarting = useContext(StartupScreenLayout) !== null; // the socket is opened after the start
  const [isLost, setLost] = useState(false);

  useEffect(() => {
    if (isStarting) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const check = () => {
      const isAway = isOffline() || getSocket()?.connected !== true;
      if (isAway && appState() === 'active') {
        timer ??= setTimeout(setLost, LOST_AFTER_MS, true);
        return;
      }
      clearTimeout(timer);
      timer = undefined;
      setLost(false);
    };
    check();
    const stops = [onSocketLifecycle(check), onConnectionChange(check), onAppState(check)];
    return () => {
      clearTimeout(timer);
      for (const stop of stops) stop();
    };
  }, [isStarting]);

  return isLost;
}
