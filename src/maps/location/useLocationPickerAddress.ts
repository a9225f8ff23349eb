import { useCallback, useEffect, useMemo, useRef } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import { usePermissionAction } from '@/core/permissions/permissionAction';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { appState, onAppState } from '@/platform/appState';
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

/** Names the points that a rider places on the map, one at a time. */
export function useLocationPickerAddress() {
  const startAction = usePermissionAction();
  const newest = useRef<AbortController>(null);

  const cancel = useCallback(() => newest.current?.abort(), []);
  useEffect(() => {
    const stopListening = onAppState((state) => {
      if (state !== 'active') cancel();
    });
    return () => {
      stopListening();
      cancel();
    };
  }, [cancel]);

  const run = useCallback(
    async (point: LatLng, callbacks: AddressLookupCallbacks): Promise<void> => {
      if (appState() !== 'active' || !callbacks.current()) return;
      const own = new AbortController();
      const { signal } = own;
      const previous = newest.current;
      newest.current = own; // from here on the previous one has nothing to say
      previous?.abort();
      const scope = startAction();
      if (!scope.shouldContinue()) return;
      scope.signal.addEventListener('abort', () => own.abort());

      const isCurrent = () =>
        !signal.aborted && scope.shouldContinue() && appState() === 'active' && callbacks.current();
      let isSettled = false;
      const settle = () => {
        if (!isSettled && newest.current === own) callbacks.onSettled?.();
        isSettled = true;
      };
      signal.addEventListener('abort', settle);

      callbacks.onStart?.();
      try {
        const address = await resolvePickupAddress(point.lat, point.lng, signal);
        if (isCurrent()) callbacks.onResolved(address);
      } catch (error) {
        const isCancelled = error instanceof MapLookupError && error.kind === 'cancelled';
        if (!isCancelled && isCurrent()) offerHelp(error);
      } finally {
        settle();
      }

      function offerHelp(error: unknown) {
        const typeAddress = () => {
          if (!isCurrent()) return;
          own.abort();
          callbacks.onManual();
        };
        const tryAgain = () => {
          if (isCurrent()) run(point, callbacks);
        };
        const buttons = [
          { text: 'Nhập địa chỉ', style: 'cancel' as const, onPress: typeAddress },
          { text: 'Thử lại', onPress: tryAgain },
        ];
        showQueuedAlert('Chưa lấy được địa chỉ', mapLookupMessage(error), { buttons, cancelable: true, isCurrent });
      }
    },
    [startAction],
  );

  return useMemo(() => ({ run, cancel }), [run, cancel]);
}
