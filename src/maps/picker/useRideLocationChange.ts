import { useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { extractApiError, Unconfirmed } from '@/core/api/apiErrors';
import { isSamePoint } from '@/core/geo/geoMath';
import { queuePopup } from '@/core/popups/popupQueue';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { endWhenLeaving, isOnScreen, type OwnVisit, startVisit } from '@/core/screen/visit';
import { appState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';
import {
  type ChangedField,
  canChangePlace,
  isPlaceFinal,
  placeChangeFailed,
  whyPlaceCannotChange,
} from '@/rides/record/placeChange';
import type { PlacePoint, Ride } from '@/rides/record/ride';
import type { LocationChangeQuote } from '@/rides/service/locationChangeQuote';
import { rideService } from '@/rides/service/rideService';
import { useRideStore } from '@/rides/store/rideStore';

/** A new price that the rider has to agree to. */
export interface LocationChangeConfirmation {
  quote: LocationChangeQuote;
  field: ChangedField;
  currentAddress: string;
  nextAddress: string;
  respond: (accepted: boolean) => void;
}

interface PickerOfChange {
  onChanged(ride: Ride): void;
  /** Nothing can be changed any more, and the rider knows why. */
  onTooLate(): void;
  /** Whether the rider still wants this place. */
  isCurrentSelection(place: PlacePoint): boolean;
}

type Phase = 'idle' | 'requesting' | 'asking';

/** Moves the pickup or the drop-off of the running ride, once the rider has agreed to the price. One change at a time. */
export function useRideLocationChange(field: ChangedField | undefined, ride: Ride | null, picker: PickerOfChange) {
  const navigation = useNavigation();
  const [phase, setPhase] = useState<Phase>('idle');
  const [confirmation, setConfirmation] = useState<LocationChangeConfirmation | null>(null);
  const running = useRef<OwnVisit>(null);
  const latest = useLatest(picker);
  const rideId = ride?.id;

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change ends with the ride that it was made for
  useEffect(() => {
    const end = () => {
      running.current?.end();
      running.current = null;
      setPhase('idle');
    };
    return endWhenLeaving('screen or app', navigation, end);
  }, [navigation, rideId]);

  const isFocused = useIsFocused();
  const isTooLate = field !== undefined && (!ride || isPlaceFinal(field, ride));
  const endTooLate = useEffectEvent(async () => {
    if (!field) return;
    if (!ride) return picker.onTooLate(); // a notice says how the ride has ended
    const { signal, isCurrent, end } = startVisit(isOnScreen(navigation));
    const stopWatching = endWhenLeaving('screen', navigation, end); // the payment may open by itself
    await showQueuedAlert(placeChangeFailed(field), whyPlaceCannotChange(field, ride), {
      isCurrent,
      dismissOn: signal,
    });
    if (isCurrent()) picker.onTooLate();
    stopWatching();
  });
  useEffect(() => {
    if (!isTooLate || !isFocused) return;
    if (confirmation) confirmation.respond(false);
    else if (phase === 'idle') void endTooLate();
  }, [isTooLate, isFocused, confirmation, phase]);

  const confirmChange = async (place: PlacePoint): Promise<void> => {
    if (running.current || isTooLate || !field || !ride || appState() !== 'active') return;
    const rideNow = () => useRideStore.getState().activeRide;
    const isHere = isOnScreen(navigation);
    const visit = startVisit(() => isHere() && rideNow()?.id === ride.id && latest.current.isCurrentSelection(place));
    running.current = visit;
    const isPossible = () => visit.isCurrent() && canChangePlace(field, rideNow());
    const requirePossible = () => {
      if (!isPossible()) throw new ChangeNotPossible(whyPlaceCannotChange(field, rideNow()));
    };

    const agreesTo = (quote: LocationChangeQuote) =>
      queuePopup(
        () =>
          new Promise<boolean>((answer) => {
            if (!isPossible()) return answer(true); // no question: `requirePossible` then says why
            const respond = (accepted: boolean) => {
              setConfirmation(null);
              answer(accepted);
            };
            visit.signal.addEventListener('abort', () => respond(false));
            setConfirmation({ quote, field, currentAddress: ride.pickupAddress, nextAddress: place.address, respond });
          }),
      );

    const change = async (): Promise<Ride | null> => {
      if (field === 'pickup' && hasMovedPickup(rideNow(), place)) return rideNow();
      const quote = await rideService.previewLocationChange(ride.id, field, place, visit.signal);
      requirePossible();
      if (quote.unchanged && field === 'pickup') return rideNow();
      if (!quote.unchanged) {
        setPhase('asking');
        if (!(await agreesTo(quote))) return null;
        requirePossible();
        setPhase('requesting');
      }
      return useRideStore.getState().changeLocation(field, place, quote.quoteToken, ride.id);
    };

    setPhase('requesting');
    try {
      const changed = await change();
      if (changed && visit.isCurrent()) latest.current.onChanged(changed);
    } catch (error) {
      const isExplained = isPlaceFinal(field, rideNow()) && !(error instanceof Unconfirmed);
      if (visit.isCurrent() && !isExplained) {
        setPhase('asking');
        const [title, message] = explain(field, error);
        await showQueuedAlert(title, message, { isCurrent: visit.isCurrent });
      }
    } finally {
      if (running.current === visit) {
        running.current = null;
        setPhase('idle');
      }
    }
  };

  return { confirmChange, busy: phase !== 'idle', loading: phase === 'requesting', confirmation };
}

/**
 * Whether an earlier change of the pickup has succeeded although its answer was lost. The server would refuse another
 * one, because a pickup can be changed only once.
 */
const hasMovedPickup = (ride: Ride | null, place: PlacePoint): boolean =>
  Boolean(ride?.pickupChangedAt && isSamePoint({ lat: ride.pickupLat, lng: ride.pickupLng }, place));

/** The ride has moved on while the rider chose the place or read the price. */
class ChangeNotPossible extends Error {}

function explain(field: ChangedField, error: unknown): [title: string, message: string] {
  if (error instanceof Unconfirmed) return ['Chưa xác nhận', error.message];
  return [
    placeChangeFailed(field),
    error instanceof ChangeNotPossible ? error.message : extractApiError(error, 'Vui lòng thử lại.'),
  ];
}
