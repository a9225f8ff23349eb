import { useEffect } from 'react';
import { useScreenVisible } from '@/core/screen/useScreenVisible';
import type { ContactFieldFlow } from './contactFieldFlow';

const RELOAD_MS = 5_000;

/** The flows of visible pages. A list and the editor above it share one timer. */
const watched = new Map<ContactFieldFlow, { watchers: number; clock: ReturnType<typeof setInterval> }>();

function watch(flow: ContactFieldFlow): () => void {
  const entry = watched.get(flow) ?? { watchers: 0, clock: setInterval(() => void flow.load(), RELOAD_MS) };
  watched.set(flow, entry);
  entry.watchers += 1;
  return () => {
    entry.watchers -= 1;
    if (entry.watchers > 0) return;
    clearInterval(entry.clock);
    watched.delete(flow);
  };
}

/** Reads a field from the server when the user comes to the screen, and every five seconds while they stay (`isLive`). */
export function useContactReloads(flow: ContactFieldFlow | null, isLive = true): void {
  const isSeen = useScreenVisible();
  useEffect(() => {
    if (!flow || !isSeen) return;
    void flow.load();
    if (isLive) return watch(flow);
  }, [flow, isLive, isSeen]);
}
