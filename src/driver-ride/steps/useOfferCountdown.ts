import { useIsFocused } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { serverNow } from '@/core/api/serverClock';
import { useAppActive } from '@/core/screen/useAppActive';
import { useNotificationPrefsStore } from '@/notifications/preferences/notificationPrefsStore';
import { vibrate } from '@/platform/sound';
import { leaveLapsedOffer } from '../screen/leaveRide';
import { type OpenedRide, useOpenedRideState } from '../screen/openedRide';
import { shownSecondsLeft } from './offerView';

const VIBRATION_MS = 80;

/** Counts the offer down while the driver looks at it, and closes its page at the end. Null without a countdown. */
export function useOfferCountdown(opened: OpenedRide): number | null {
  const isFocused = useIsFocused();
  const isWatched = useAppActive() && isFocused;
  const offerId = useOpenedRideState(opened, ({ offer }) => offer.id);
  const expiresAt = useOpenedRideState(opened, ({ offer }) => offer.expiresAt);
  const [seconds, setSeconds] = useState(() => shownSecondsLeft(opened));

  // biome-ignore lint/correctness/useExhaustiveDependencies: another offer of the ride, or another end, starts a new count
  useEffect(() => {
    if (!isWatched) return;
    const tick = () => {
      const left = shownSecondsLeft(opened);
      setSeconds(left);
      if (left === 0) leaveLapsedOffer(opened);
    };
    noteOfferSeen(opened);
    tick();
    const timer = setInterval(tick, 1_000);
    return () => clearInterval(timer);
  }, [opened, isWatched, offerId, expiresAt]);

  return seconds;
}

/** Notes when the driver sees the offer for the first time. */
function noteOfferSeen(opened: OpenedRide) {
  const { offer } = opened.get();
  if (offer.shownAt !== null || shownSecondsLeft(opened) === null) return;
  opened.set({ offer: { ...offer, shownAt: serverNow() } });
  if (useNotificationPrefsStore.getState().vibrateOnOffer) vibrate(VIBRATION_MS);
}
