import { useEffect, useMemo } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { buildDeliveryActivity } from '@/delivery/store/deliveryActivity';
import { onAppState } from '@/platform/appState';
import { endActiveRideActivity, syncActiveRideActivity } from '@/rides/live/activeRideActivity';
import { type ActiveRideActivitySnapshot, buildActiveRideActivitySnapshot } from '@/rides/live/rideActivitySnapshot';
import { useActiveRideActivityProgressStore } from '@/rides/live/rideMovement';
import type { Ride } from '@/rides/record/ride';
import type { ParcelWork } from './parcelWork';

const RETRY_AFTER_MS = 1_500;

/** Keeps the phone's notification up to date with the current ride or, if there is none, with the parcel. */
export function useRideActivity(role: UserRole, ride: Ride | null, { order, run }: ParcelWork): void {
  const movement = useActiveRideActivityProgressStore((state) => state.movement);
  const ofRide = useMemo(() => buildActiveRideActivitySnapshot(ride, role, movement), [role, ride, movement]);
  const ofParcel = useMemo(() => buildDeliveryActivity(order, role, run), [order, role, run]);
  const snapshot = ofRide ?? ofParcel;
  useEffect(() => showOnPhone(snapshot), [snapshot]);
}

/** Shows the snapshot on the phone, now and at each return to the app, until the returned function is called. */
function showOnPhone(snapshot: ActiveRideActivitySnapshot | null): () => void {
  let replaced = false;
  let retry: ReturnType<typeof setTimeout> | undefined;

  const apply = async (mayRetry: boolean) => {
    const shown = await (snapshot ? syncActiveRideActivity(snapshot, () => !replaced) : endActiveRideActivity());
    if (shown || replaced || !mayRetry) return;
    clearTimeout(retry);
    retry = setTimeout(apply, RETRY_AFTER_MS, false);
  };

  void apply(true);
  const stopListening = onAppState((state) => {
    if (state === 'active') void apply(true);
  });
  return () => {
    replaced = true;
    clearTimeout(retry);
    stopListening();
  };
}
