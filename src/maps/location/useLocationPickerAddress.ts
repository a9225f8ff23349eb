import { useNavigation } from '@react-navigation/native';
import { useCallback, useEffect, useMemo, useRef } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { endWhenLeaving, isOnScreen, type OwnVisit, startVisit } from '@/core/screen/visit';
import { appState } from '@/platform/appState';
import { MapLookupError, mapLookupMessage } from '../places/mapLookupError';
import { resolvePickupAddress } from './pickupAddress';

export interface AddressLookupCallbacks {
  /** Whether the result is still wanted. */
  current: () => boolean;
  onStart?: () => void;
  onResolved: (address: string) => void;
  /** The lookup has ended, one way or the other. */
  onSettled?: () => void;
  /** The rider prefers to type the address. */
  onManual: () => void;
}

/**
 * Looks up the address of a point that the rider has placed on the map. The lookup ends when the rider leaves the
 * screen or the app, and when the next one starts.
 */
export function useLocationPickerAddress() {
  const navigation = useNavigation();
  const newest = useRef<OwnVisit>(null);

  const cancel = useCallback(() => newest.current?.end(), []);
  useEffect(() => endWhenLeaving('screen or app', navigation, cancel), [navigation, cancel]);

  const run = useCallback(
    async (point: LatLng, callbacks: AddressLookupCallbacks): Promise<void> => {
      const isHere = isOnScreen(navigation);
      const visit = startVisit(() => isHere() && callbacks.current());
      if (appState() !== 'active' || !visit.isCurrent()) return;
      const previous = newest.current;
      newest.current = visit; // from here on the previous lookup calls nothing back
      previous?.end();

      let isSettled = false;
      const settle = () => {
        if (!isSettled && newest.current === visit) callbacks.onSettled?.();
        isSettled = true;
      };
      visit.signal.addEventListener('abort', settle);

      callbacks.onStart?.();
      try {
        const address = await resolvePickupAddress(point.lat, point.lng, visit.signal);
        if (visit.isCurrent()) callbacks.onResolved(address);
      } catch (error) {
        const isCancelled = error instanceof MapLookupError && error.kind === 'cancelled';
        if (!isCancelled && visit.isCurrent()) offerHelp(error);
      } finally {
        settle();
      }

      function offerHelp(error: unknown) {
        const typeAddress = () => {
          if (!visit.isCurrent()) return;
          visit.end();
          callbacks.onManual();
        };
        const tryAgain = () => {
          if (visit.isCurrent()) run(point, callbacks);
        };
        const buttons = [
          { text: 'Nhập địa chỉ', style: 'cancel' as const, onPress: typeAddress },
          { text: 'Thử lại', onPress: tryAgain },
        ];
        const { isCurrent } = visit;
        showQueuedAlert('Chưa lấy được địa chỉ', mapLookupMessage(error), { buttons, cancelable: true, isCurrent });
      }
    },
    [navigation],
  );

  return useMemo(() => ({ run, cancel }), [run, cancel]);
}
