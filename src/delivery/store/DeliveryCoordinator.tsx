import { useEffect } from 'react';
import { fieldsOf, textIn } from '@/core/api/answerFields';
import { followSocket } from '@/core/api/followSocket';
import { isDeliveryTestApp, type UserRole } from '@/core/config/appVariant';
import { onReturnToApp } from '@/core/screen/onReturnToApp';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { appState } from '@/platform/appState';
import { coordinatePair } from '@/rides/record/proximityTarget';
import { deliveryBooking, findBookedDelivery } from './bookDelivery';
import type { DriverPosition } from './deliveryState';
import { useDeliveryStore } from './deliveryStore';

/** Keeps the store in step with the server while somebody is signed in, and empties it afterwards. Draws nothing. */
export function DeliveryCoordinator() {
  const token = useAuthStore((state) => state.token);
  const role = useAuthStore((state) => state.role);
  const account = useAuthStore(signedInAccount);

  // A changed phone number brings another token. The account stays the same, and the store keeps the parcel that the
  // rider is booking.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the store belongs to one account
  useEffect(() => forgetAccount, [account, role]);
  useEffect(() => {
    if (token && isDeliveryTestApp()) return followDeliveries(role);
  }, [token, role]);
  return null;
}

function forgetAccount(): void {
  useDeliveryStore.getState().clear();
  deliveryBooking.forget();
}

function followDeliveries(role: UserRole): () => void {
  const { refresh, moveDriver } = useDeliveryStore.getState();
  const readAgain = () => {
    if (appState() === 'active') void refresh(role); // if not, the store is refreshed on the return to the app
  };
  const listeners = {
    'delivery:updated': readAgain,
    'delivery:offer': readAgain,
    'delivery:driverState': readAgain,
    'delivery:runUpdated': readAgain,
    'delivery:driverLocation': (event: unknown) => {
      const position = readDriverPosition(event);
      if (position) moveDriver(position);
    },
  };
  const stopFollowing = followSocket(listeners, readAgain);
  const stopListening = onReturnToApp(readAgain);
  const stopWatching = useDeliveryStore.subscribe(({ active, sent }, before) => {
    // if that parcel was delivered, this empties the form
    if (before.active && !active && sent) void findBookedDelivery();
  });
  readAgain();
  return () => {
    stopFollowing();
    stopListening();
    stopWatching();
  };
}

function readDriverPosition(event: unknown): DriverPosition | null {
  const { deliveryId, lat, lng, observedAt } = fieldsOf(event);
  const point = coordinatePair(lat, lng);
  if (!point || typeof deliveryId !== 'string') return null;
  return { deliveryId, lat: point.latitude, lng: point.longitude, observedAt: textIn(observedAt) ?? '' };
}
