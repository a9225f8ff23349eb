import { useIsFocused } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { fieldsOf, textIn } from '@/core/api/answerFields';
import { followSocket } from '@/core/api/followSocket';
import { useAppActive } from '@/core/screen/useAppActive';
import type { Ride } from '@/rides/record/ride';
import type { RiderLocationState } from '@/rides/record/rideAnswers';
import { rideService } from '@/rides/service/rideService';

interface Handlers {
  /** The server already has a position of the rider. */
  onKnownLocation(location: NonNullable<RiderLocationState['location']>): void;
  /** The driver asks for the rider's position. The time of the request identifies it. */
  onRequest(requestedAt: string): void;
}

/** Follows whether an approaching driver already has the rider's position, or asks for it. */
export function useLocationRequests({ id: rideId, status }: Pick<Ride, 'id' | 'status'>, handlers: Handlers): void {
  const [requestedAt, setRequestedAt] = useState<string | null>(null);
  const onKnownLocation = useEffectEvent(handlers.onKnownLocation);
  const onRequest = useEffectEvent(handlers.onRequest);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the server is asked anew at each step of the ride
  useEffect(() => {
    let isOver = false;
    const readState = async () => {
      const known = await rideService.riderLocationState(rideId).catch(() => null);
      if (isOver || !known) return;
      if (known.location) onKnownLocation(known.location);
      else setRequestedAt(known.requestedAt);
    };
    const onNotification = (event: unknown) => {
      const notification = fieldsOf(event);
      const data = fieldsOf(notification.data);
      const isAboutRide = (textIn(data.rideId) ?? notification.rideId) === rideId;
      if (data.type === 'RIDER_LOCATION_REQUEST' && isAboutRide) setRequestedAt(textIn(data.requestedAt));
    };
    void readState();
    const stopFollowing = followSocket({ 'notification:new': onNotification }, readState);
    return () => {
      isOver = true;
      stopFollowing();
    };
  }, [rideId, status]);

  // A request that comes while the rider is on another screen or in another app waits until they return.
  const isFocused = useIsFocused();
  const isAppActive = useAppActive();
  useEffect(() => {
    if (requestedAt && isFocused && isAppActive) onRequest(requestedAt);
  }, [requestedAt, isFocused, isAppActive]);
}
