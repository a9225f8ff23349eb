import { useLayoutEffect, useState } from 'react';
import type { VoiceCall } from './voiceCall';

/** For how many seconds the two parties have been connected. The phone's clock does not matter. */
export function useCallElapsed({ id, connectedAt, serverNow }: VoiceCall): number {
  const [seconds, setSeconds] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another call counts anew, even with equal times
  useLayoutEffect(() => {
    if (!connectedAt) return setSeconds(0);
    const knownMs = Math.max(0, Date.parse(serverNow) - Date.parse(connectedAt)) || 0;
    const readAt = performance.now();
    const count = () => setSeconds(Math.floor((knownMs + performance.now() - readAt) / 1_000));
    count();
    const timer = setInterval(count, 1_000);
    return () => clearInterval(timer);
  }, [id, connectedAt, serverNow]);
  return seconds;
}
