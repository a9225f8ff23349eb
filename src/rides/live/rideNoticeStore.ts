import { create } from 'zustand';

/** A short text about a change of a ride that its reader did not cause. */
export interface RideNotice {
  /** The ride's id with the kind of change: the same key is shown once. */
  key: string;
  message: string;
  /** What it says once another ride has come up, for which `message` could be taken. Without it, it goes then. */
  ofEarlierRide?: string;
  /** The user may not have read it when they book another ride: nothing else there says so. */
  outlivesBooking?: boolean;
  variant: 'info' | 'success' | 'warning';
  /** Milliseconds on display; without it as long as its variant usually stays. */
  duration?: number;
  showIcon?: boolean;
}

interface RideNoticeStore {
  /** The ticket tells the toast that a new notice is on display. */
  notice: (RideNotice & { ticket: number }) | null;
  show(notice: RideNotice): void;
  /** With a key only that notice, if it is still on display. */
  hide(key?: string): void;
  /**
   * Another ride comes up: whoever counted on the one before still reads that it was cancelled, and which one it was.
   * What was said of `rideId`, the ride that comes up, stays.
   */
  noteNextRide(rideId?: string): void;
  /** The rider books another ride, perhaps because of what they have read. */
  noteBooking(): void;
  /** For the next account: forgets what was shown. */
  reset(): void;
}

/** Time for somebody at the wheel. Not the half minute of other warnings: it covers the map. */
const EARLIER_RIDE_MS = 10_000;

const REMEMBERED_KEYS = 100;
const shownKeys = new Set<string>();

export const useRideNoticeStore = create<RideNoticeStore>((set, get) => ({
  notice: null,

  /** The socket, a refresh and a restore may all notice the same change; the user hears of it once. */
  show(notice) {
    if (shownKeys.has(notice.key)) return;
    shownKeys.add(notice.key);
    const [oldest] = shownKeys;
    if (shownKeys.size > REMEMBERED_KEYS) shownKeys.delete(oldest);
    set({ notice: { ...notice, ticket: Date.now() } });
  },
  hide(key) {
    if (key === undefined || get().notice?.key === key) set({ notice: null });
  },
  noteNextRide(rideId) {
    const { notice } = get();
    if (rideId && notice?.key.startsWith(`${rideId}:`)) return;
    const message = notice?.ofEarlierRide;
    if (!message) set({ notice: null });
    else if (notice.message !== message) {
      set({ notice: { ...notice, message, duration: EARLIER_RIDE_MS, ticket: Date.now() } });
    }
  },
  noteBooking() {
    if (get().notice?.outlivesBooking) get().noteNextRide();
    else set({ notice: null });
  },
  reset() {
    shownKeys.clear();
    set({ notice: null });
  },
}));

/** For the rules that answer a notice or none. */
export function showRideNotice(notice: RideNotice | null): void {
  if (notice) useRideNoticeStore.getState().show(notice);
}
