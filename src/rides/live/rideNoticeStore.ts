import { create } from 'zustand';
import type { StoreAccess } from '@/core/storeAccess';

/** A short text about a change of a ride that the user did not make. */
export interface RideNotice {
  /** The ride's id and the kind of change. Each key is shown only once. */
  key: string;
  message: string;
  /**
   * Replaces `message` when another ride appears, because `message` could be taken for the new ride. Without this text,
   * the notice disappears at that moment.
   */
  ofEarlierRide?: string;
  /**
   * Keeps the notice when the rider books another ride. Needed if no screen shows the change, so that they may not know
   * of it.
   */
  outlivesBooking?: boolean;
  variant: 'info' | 'success' | 'warning';
  /** Milliseconds on display. If missing, the usual time of the variant. */
  duration?: number;
  showIcon?: boolean;
}

interface RideNoticeState {
  /** `ticket` changes with each notice, so that the toast starts again. */
  notice: (RideNotice & { ticket: number }) | null;
}

/**
 * Long enough for a driver at the wheel, but less than the 30 s of other warnings, because the notice covers the map.
 */
const EARLIER_RIDE_MS = 10_000;

const REMEMBERED_KEYS = 100;
const shownKeys = new Set<string>();

const operationsOf = ({ set, get }: StoreAccess<RideNoticeState>) => {
  /**
   * To be called when another ride appears. A notice about an earlier ride changes to its `ofEarlierRide`, or
   * disappears. A notice about `rideId`, the ride that appears, stays.
   */
  const onNextRide = (rideId?: string) => {
    const { notice } = get();
    if (rideId && notice?.key.startsWith(`${rideId}:`)) return;
    const message = notice?.ofEarlierRide;
    if (!message) set({ notice: null });
    else if (notice.message !== message) {
      set({ notice: { ...notice, message, duration: EARLIER_RIDE_MS, ticket: Date.now() } });
    }
  };

  return {
    onNextRide,

    /** An event and several reads may report the same change. It is shown once. */
    show(notice: RideNotice) {
      if (shownKeys.has(notice.key)) return;
      shownKeys.add(notice.key);
      const [oldest] = shownKeys;
      if (shownKeys.size > REMEMBERED_KEYS) shownKeys.delete(oldest);
      set({ notice: { ...notice, ticket: Date.now() } });
    },
    /** With a key, only hides the notice with that key. */
    hide(key?: string) {
      if (key === undefined || get().notice?.key === key) set({ notice: null });
    },
    /** To be called when the rider books a ride. Hides the notice, unless it `outlivesBooking`. */
    onBooking() {
      if (get().notice?.outlivesBooking) onNextRide();
      else set({ notice: null });
    },
    /** Forgets all notices, for the next account. */
    reset() {
      shownKeys.clear();
      set({ notice: null });
    },
  };
};

export const useRideNoticeStore = create<RideNoticeState & ReturnType<typeof operationsOf>>()((set, get) => ({
  notice: null,
  ...operationsOf({ set, get }),
}));

export function showRideNotice(notice: RideNotice | null): void {
  if (notice) useRideNoticeStore.getState().show(notice);
}
