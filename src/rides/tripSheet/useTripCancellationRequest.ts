import { useEffect, useEffectEvent, useRef } from 'react';

interface CancellationRequest {
  /** The ride whose cancellation was asked for on its details, as a parameter of this screen's route. */
  requestedRideId: string | undefined;
  /** The ride on this screen. */
  rideId: string | undefined;
  focused: boolean;
  /** The screen knows its ride. */
  ready: boolean;
  allowed: boolean;
  /** Clears the parameter. */
  onConsume: () => void;
  onCancel: () => void;
}

/** Takes up a cancellation that the user has asked for on the details of the ride, once. */
export function useTripCancellationRequest(request: CancellationRequest): void {
  const { requestedRideId, rideId, focused, ready } = request;
  const handledRideId = useRef<string>(undefined);

  const takeUp = useEffectEvent(() => {
    request.onConsume();
    if (requestedRideId === rideId && request.allowed) request.onCancel();
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another ride on the screen asks anew, too
  useEffect(() => {
    if (!requestedRideId) handledRideId.current = undefined;
    else if (focused && ready && requestedRideId !== handledRideId.current) {
      handledRideId.current = requestedRideId;
      takeUp();
    }
  }, [requestedRideId, rideId, focused, ready]);
}
