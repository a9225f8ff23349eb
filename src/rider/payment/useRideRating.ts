/*
 * Sends the rating, writes it into the ride on the page through take and then opens the thank-you
 * dialog, whose button leads home.
 */
import { useState } from 'react';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useLatest } from '@/platform/useLatest';
import type { Ride } from '@/rides/record/ride';
import { type DriverRating, riderLiked, withRating } from '@/rides/record/rideRating';
import { rideService } from '@/rides/service/rideService';

interface RatedPage {
  ride: Ride | null;
  /** Takes the rated ride. */
  take: (ride: Ride) => void;
  onHome: () => void;
}

/** Rates the driver, once, and thanks the rider. `thanking` is true until they have closed that dialog. */
export function useRideRating({ ride, take, onHome }: RatedPage) {
  const begin = useFocusedRequestScope(ride?.id);
  const latestRide = useLatest(ride);
  const latestOnHome = useLatest(onHome);
  const [thanking, setThanking] = useState(false);

  const submitRating = async (rating: DriverRating) => {
    const isCurrent = begin();
    // Rated rides are turned away here as well, so a second call sends nothing once the first
    // rating is in the ride.
    if (!isCurrent || ride?.status !== 'COMPLETED' || riderLiked(ride) !== null) return;
    // A failure is thrown to the caller, and neither the ride nor thanking changes.
    await rideService.rateDriver(ride.id, rating);
    if (!isCurrent()) return;
    // The ride may have been read again during the request, so the rating goes onto the newest
    // copy.
    if (latestRide.current) take(withRating(latestRide.current, rating));
    setThanking(true);
    const leave = { text: 'Về trang chủ', onPress: () => isCurrent() && latestOnHome.current() };
    void showQueuedAlert('zuvo cảm ơn bạn!', 'Đánh giá của bạn giúp bác tài phục vụ tốt hơn.', {
      buttons: [leave],
      cancelable: false,
      isCurrent,
    }).finally(() => setThanking(false));
  };

  return { submitRating, thanking };
}
