import { type RouteProp, useIsFocused, useRoute } from '@react-navigation/native';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import { useAppActive } from '@/core/screen/useAppActive';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { getActiveVehicleCatalog, getLastKnownActiveVehicleCatalog } from '@/rides/vehicles/vehicleCatalog';
import { getCachedActiveVehicleCatalog, getInitialVehicleCatalog } from '@/rides/vehicles/vehicleCatalogCache';
import { defaultBookingVehicleType } from '@/rides/vehicles/vehicleCategories';
import type { VehicleCatalogItem } from '@/rides/vehicles/vehicleItem';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';
import type { BookingAction } from './useBookingAction';
import { isCarBooking, preferenceRank } from './vehicleChoice';

export interface BookingCatalog {
  /** The list comes from the server, or is the best one known without it. */
  ready: boolean;
  /** The kind that the rider prefers comes first. */
  vehicles: VehicleCatalogItem[];
  /** Null if the list does not have the vehicle of the draft. */
  selected: VehicleCatalogItem | null;
  /**
   * Loads the list again, without these vehicles, which are no longer offered. The rider must then choose another one.
   */
  reloadCatalogWithout(keys: VehicleType[], isCurrent: () => boolean): Promise<void>;
}

const EMPTY_LIST_PAUSE_MS = 60_000;

/** The vehicles that can be booked, and the one that is chosen. */
export function useBookingCatalog({ busy, isBlocked }: BookingAction): BookingCatalog {
  const [items, setItems] = useState(getInitialVehicleCatalog);
  const [ready, setReady] = useState(() => getCachedActiveVehicleCatalog() !== null);
  const withdrawn = useRef<VehicleType[]>([]);
  const reloads = useRef(0);

  /** Shows the last known list, and the server's list as soon as it comes. Returns a function that cancels this. */
  const load = useCallback(() => {
    let isHere = true;
    let isAnswered = false;
    const generation = reloads.current;
    withdrawn.current = [];

    const take = (list: VehicleCatalogItem[]) => {
      if (!isHere || reloads.current !== generation) return false;
      setItems((known) => (isSameCatalog(known, list) ? known : list));
      setReady(true);
      return true;
    };
    void getLastKnownActiveVehicleCatalog().then((list) => list && !isAnswered && take(list));
    void getActiveVehicleCatalog().then((list) => {
      isAnswered = true;
      if (take(list) && list.length > 0 && !isBlocked()) replaceMissingVehicle(list);
    });
    return () => {
      isHere = false;
    };
  }, [isBlocked]);

  const isFocused = useIsFocused();
  const isShown = useAppActive() && isFocused;
  useEffect(() => (isShown ? load() : undefined), [isShown, load]);

  const isEmpty = ready && items.length === 0;
  useEffect(() => {
    if (!isEmpty || !isShown) return;
    let stop = () => {};
    const timer = setInterval(() => {
      stop();
      stop = load();
    }, EMPTY_LIST_PAUSE_MS);
    return () => {
      clearInterval(timer);
      stop();
    };
  }, [isEmpty, isShown, load]);

  const reloadCatalogWithout = useCallback(async (keys: VehicleType[], isCurrent: () => boolean) => {
    reloads.current += 1;
    const generation = reloads.current;
    withdrawn.current = [...withdrawn.current, ...keys];
    const list = await getActiveVehicleCatalog({ force: true });
    if (reloads.current !== generation || !isCurrent()) return;
    useBookingStore.getState().settleVehicle(null);
    setItems(list.filter(({ key }) => !withdrawn.current.includes(key)));
    setReady(true);
  }, []);

  const preference = useBookingStore((draft) => draft.vehicleListPreference);
  const vehicleType = useBookingStore((draft) => draft.vehicleType);
  const vehicles = useMemo(
    () => [...items].sort((one, other) => preferenceRank(one, preference) - preferenceRank(other, preference)),
    [items, preference],
  );
  const selected = vehicles.find(({ key }) => key === vehicleType) ?? null;
  usePreferredVehicle(ready && !busy ? vehicles[0]?.key : undefined);
  useCompanionsOnlyInCars(isCarBooking(selected, vehicleType));

  return useMemo(
    () => ({ ready, vehicles, selected, reloadCatalogWithout }),
    [ready, vehicles, selected, reloadCatalogWithout],
  );
}

/**
 * The vehicle of an earlier booking may no longer be offered: chooses another one. What the rider has chosen on this
 * form stays.
 */
function replaceMissingVehicle(list: VehicleCatalogItem[]): void {
  const { vehicleSettled, vehicleType, setVehicleType } = useBookingStore.getState();
  const isOffered = list.some(({ key }) => key === vehicleType);
  if (!vehicleSettled && !isOffered) setVehicleType(defaultBookingVehicleType(list));
}

/** If nothing visible has changed, the list stays the same object, because everything else depends on it. */
const isSameCatalog = (known: VehicleCatalogItem[], list: VehicleCatalogItem[]) => textOf(known) === textOf(list);

const textOf = (items: VehicleCatalogItem[]) => JSON.stringify(items.map(({ fallbackIcon, ...item }) => item));

/**
 * If the rider pressed "car" on the home, the list begins with cars. The first one is chosen until the rider chooses a
 * vehicle.
 */
function usePreferredVehicle(firstKey: VehicleType | undefined): void {
  const { keepSelectedVehicle = false } = useRoute<RouteProp<RiderRoutes, 'RiderBooking'>>().params ?? {};
  const isWanted = useBookingStore((draft) => draft.vehicleListPreference !== null && !draft.vehicleSettled);
  const vehicleType = useBookingStore((draft) => draft.vehicleType);

  useEffect(() => {
    if (!isWanted || keepSelectedVehicle || !firstKey || firstKey === vehicleType) return;
    useBookingStore.getState().setVehicleType(firstKey);
  }, [isWanted, keepSelectedVehicle, firstKey, vehicleType]);
}

/** A motorbike has no room for companions, so they are removed. */
function useCompanionsOnlyInCars(isCar: boolean): void {
  const hasCompany = useBookingStore((draft) => draft.passengerCount !== 1 || draft.passengerList.length > 0);
  useEffect(() => {
    if (!isCar && hasCompany) useBookingStore.getState().setPassengers(1, []);
  }, [isCar, hasCompany]);
}
