import { useEffect, useEffectEvent, useRef } from 'react';

interface CancellationRequest {
  /** A parameter of this screen's route: the ride that the user wants to cancel, as they said on its details. */
  requestedRideId: string | undefined;
  /** The ride on this screen. */
  rideId: string | undefined;
  focused: boolean;
  /** The screen has loaded its ride. */
  ready: boolean;
  allowed: boolean;
  /** Clears the parameter. */
  onConsume: () => void;
  onCancel: () => void;
}

/** Starts the cancellation that the user asked for on the details of the ride, once for each request. */
export function useTripCancellationRequest(request: CancellationRequest): void {
  const { requestedRideId, rideId, focused, ready } = request;
  const handledRideId = useRef<string>(undefined);

  const takeUp = useEffectEvent(() => {
    request.onConsume();
    if (requestedRideId === rideId && request.allowed) request.onCancel();
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: also runs when another ride appears on the screen
  useEffect(() => {
    if (!requestedRideId) handledRideId.current = undefined;
    else if (focused && ready && requestedRideId !== handledRideId.current) {
      handledRideId.current = requestedRideId;
      takeUp();
    }
  }, [requestedRideId, rideId, focused, ready]);
}
