import { useIsFocused } from '@react-navigation/native';
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { distanceMeters, type LatLng } from '@/core/geo/geoMath';
import { useAppActive } from '@/core/screen/useAppActive';
import { showAlert } from '@/platform/alert';
import { afterInteractions } from '@/platform/interactions';
import type { GoongMapHandle, MapRegion } from '../map/mapTypes';
import { isSamePosition } from './pickerModel';
import type { Picker } from './usePicker';

const ADDRESS_PAUSE_MS = 700;
const FAR_DRAG_M = 500;
const WARNING_PAUSE_MS = 50;
const SPAN = 0.004; // degrees: the streets around the pin

export const regionAround = ({ lat, lng }: LatLng): MapRegion => ({
  latitude: lat,
  longitude: lng,
  latitudeDelta: SPAN,
  longitudeDelta: SPAN,
});

/** The pin of an open map: it stands still while the rider drags the map below it. */
export function usePickerPin(
  picker: Picker,
  map: RefObject<GoongMapHandle | null>,
  /** Drops the prefetched prices, which only hold for the old place. */
  dropPrices: () => void,
) {
  const { get, addresses, steps, changePin } = picker;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isAppMovingCamera = useRef(false); // the app moves the camera, so its next stop is not a drag
  const isWarningOpen = useRef(false);
  useEffect(() => () => clearTimeout(timer.current), []);

  useReturn(() => {
    clearTimeout(timer.current);
    if (get().pin?.isSettling) steps.resolveAddress();
  });

  /** The pin leaves its place: drops the prices and ends the address lookup for it. */
  const unsettle = () => {
    dropPrices();
    clearTimeout(timer.current);
    addresses.cancel();
    changePin({ isSettling: true });
  };

  const moveCamera = (to: LatLng, durationMs: number) => {
    isAppMovingCamera.current = true;
    map.current?.animateToRegion(regionAround(to), durationMs);
  };

  const moveConfirmPin = ({ lat, lng }: LatLng, pauseMs: number) => {
    unsettle();
    const isMoved = !isSamePosition(get().pin, { lat, lng });
    changePin({ lat, lng, ...(isMoved && { isMovedByRider: true }) });
    if (pauseMs === 0) steps.resolveAddress();
    else timer.current = setTimeout(steps.resolveAddress, pauseMs);
  };

  const snapPinToAnchor = () => {
    const { pin } = get();
    if (!pin) return;
    unsettle();
    changePin({ ...pin.anchor, isSettling: false });
    if (!pin.anchor.address) steps.resolveAddress();
    moveCamera(pin.anchor, 450);
    isWarningOpen.current = false;
  };

  const warnIfDraggedTooFar = () => {
    const { pin } = get();
    if (!pin?.guardsAnchor || isWarningOpen.current) return;
    const distance = distanceMeters(pin.anchor, pin);
    if (distance < FAR_DRAG_M) return;

    isWarningOpen.current = true;
    const isUntouched = picker.sinceNow();
    const isRelevant = () => isUntouched() && isSamePosition(get().pin, pin);
    const keep = () => {
      const now = get().pin;
      if (!now || !isRelevant()) return;
      changePin({ anchor: { lat: now.lat, lng: now.lng, address: now.isSettling ? '' : now.address } });
      isWarningOpen.current = false;
    };
    const warn = () => {
      if (!isRelevant()) {
        isWarningOpen.current = false;
        return;
      }
      const question = `Bạn đã kéo cách điểm ban đầu khoảng ${Math.round(distance)} m. Giữ vị trí mới này?`;
      showAlert('Vị trí lệch khá xa', question, {
        buttons: [
          { text: 'Về vị trí cũ', style: 'cancel', onPress: () => isRelevant() && snapPinToAnchor() },
          { text: 'Giữ vị trí mới', onPress: keep },
        ],
      });
    };
    afterInteractions(() => setTimeout(warn, WARNING_PAUSE_MS));
  };

  return {
    onDragStart() {
      isAppMovingCamera.current = false;
      unsettle();
    },
    /** The map came to rest with this point under the pin. */
    onMapRest(under: LatLng, byRider: boolean) {
      if (byRider && !isAppMovingCamera.current) {
        moveConfirmPin(under, ADDRESS_PAUSE_MS);
        warnIfDraggedTooFar();
      }
      if (!byRider) isAppMovingCamera.current = false;
    },
    onLocate(position: LatLng) {
      moveConfirmPin(position, 0);
      moveCamera(position, 400);
    },
  };
}

/** Calls back when the rider returns from another app or screen. */
function useReturn(onReturn: () => void) {
  const isAppActive = useAppActive();
  const isWatched = useIsFocused() && isAppActive;
  const wasWatched = useRef(isWatched);
  const tell = useEffectEvent(onReturn);
  useEffect(() => {
    if (isWatched && !wasWatched.current) tell();
    wasWatched.current = isWatched;
  }, [isWatched]);
}
