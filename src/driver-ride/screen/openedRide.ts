import type { RouteProp } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useLayoutEffect, useState } from 'react';
import { createStore, useStore } from 'zustand';
import type { LatLng } from '@/core/geo/geoMath';
import type { DriverRoutes } from '@/core/screen/routes';
import type { Ride, Time } from '@/rides/record/ride';

export type RideRoute = RouteProp<DriverRoutes, 'DriverRideRequest'>;
export type RideNavigation = NativeStackNavigationProp<DriverRoutes, 'DriverRideRequest'>;

/**
 * `user`: the driver skipped the offer. `taken`: another driver has the ride. `timeout`: it has lapsed or was cancelled.
 */
export type RideExitReason = 'user' | 'taken' | 'timeout' | 'completed';

/**
 * What the driver is doing. Before a cancellation, its terms are read (`preparing`) and the driver is asked to confirm
 * (`asking`). A step of the ride ends both.
 */
type Work = 'accepting' | 'skipping' | 'stepping' | 'preparing' | 'asking' | 'cancelling' | 'paying';

export const isUndecided = (work: Work | null): boolean => work === 'preparing' || work === 'asking';

export interface OpenedRideState {
  /** The newest record, or null if there is none yet. */
  ride: Ride | null;
  /** Why the ride could not be read. */
  readError: string | null;
  /** The ride under way, if this one is offered to follow it. */
  runningRideId: string | null;
  runningRide: Ride | null;
  /** The last known position of the rider's phone. */
  riderLocation: LatLng | null;
  /** Set when the rider has moved the drop-off, until the driver has been told. Each change has its own `ticket`. */
  dropoffChange: { address: string; ticket: number } | null;
  offer: ShownOffer;
  /** The ride as it was when its acceptance got no answer. Until there is a newer record, it may be the driver's. */
  unconfirmed: Ride | null;
  /** What the driver is doing now: one thing at a time. */
  work: Work | null;
  /** The rider does not come: the driver may cancel free of charge, or is being asked whether they want to. */
  noShow: 'allowed' | 'asked' | null;
  /** From the drop-off on: the driver is at the payment, or has completed the ride and sees what they earned. */
  payment: 'open' | 'done' | null;
  exit: RideExitReason | null;
}

interface ShownOffer {
  id: string | null;
  expiresAt: Time | null;
  /** A moment of `serverNow`; null until the driver has seen it. */
  shownAt: number | null;
}

/** The state of an opened ride, and what all parts of its page need. */
export type OpenedRide = ReturnType<typeof openRide>;

export function openRide(route: RideRoute, navigation: RideNavigation) {
  const { rideId, offerId = null, offerExpiresAt = null } = route.params;
  const store = createStore<OpenedRideState>(() => ({
    ride: null,
    readError: null,
    runningRideId: runningRideIdOf(route.params),
    runningRide: null,
    riderLocation: null,
    dropoffChange: null,
    offer: { id: offerId, expiresAt: offerExpiresAt, shownAt: null },
    unconfirmed: null,
    work: null,
    noShow: null,
    payment: null,
    exit: null,
  }));
  const { getState: get, setState: set } = store;
  let { params } = route;
  let life = new AbortController();

  /** The ride was offered again, or the end of its offer has become known. A new offer can be answered again. */
  const showOffer = (id: string | null | undefined, expiresAt: Time | null | undefined) => {
    const { offer, work } = get();
    if (id && offer.id && id !== offer.id) {
      const newOffer = { id, expiresAt: expiresAt ?? null, shownAt: null };
      set({ offer: newOffer, exit: null, work: work === 'accepting' ? work : null });
    } else if ((id && !offer.id) || (expiresAt && expiresAt !== offer.expiresAt)) {
      set({ offer: { ...offer, id: id ?? offer.id, expiresAt: expiresAt ?? offer.expiresAt } });
    }
  };

  return {
    rideId,
    routeKey: route.key,
    navigation,
    store,
    get,
    set: (change: Partial<OpenedRideState>) => set(change),
    showOffer,

    /** Whether the driver is looking at this page. */
    isCurrentRideRoute: () => !life.signal.aborted && navigation.isFocused(),
    /** Aborts when the page closes. */
    closing: () => life.signal,

    takeParams(next: RideRoute['params']) {
      const { offerId, offerExpiresAt } = next;
      const isOfferNew = offerId !== params.offerId || offerExpiresAt !== params.offerExpiresAt;
      params = next;
      set({ runningRideId: runningRideIdOf(next) });
      if (isOfferNew) showOffer(offerId, offerExpiresAt); // otherwise an event may have brought a newer offer
    },
    /** Returns a function that closes the ride. */
    open() {
      const opening = new AbortController();
      life = opening;
      return () => opening.abort();
    },
  };
}

const runningRideIdOf = ({ mode, activeRideId }: RideRoute['params']) => (mode === 'relay' && activeRideId) || null;

/** The ride of one screen, from its opening on. */
export function useOpenedRide(route: RideRoute, navigation: RideNavigation): OpenedRide {
  const [opened] = useState(() => openRide(route, navigation));
  const { params } = route;
  useLayoutEffect(() => opened.takeParams(params), [opened, params]);
  useEffect(() => opened.open(), [opened]);
  return opened;
}

/** Selects the one value of the opened ride that is drawn. */
export function useOpenedRideState<Value>(opened: OpenedRide, select: (state: OpenedRideState) => Value): Value {
  return useStore(opened.store, select);
}
