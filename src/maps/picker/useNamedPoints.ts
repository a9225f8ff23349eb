/*
 * Replaces a coordinate label by a looked-up address, with one effect per field. The named point
 * goes into the picker and, where it still matches, into the booking draft.
 */
import { useEffect } from 'react';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { reverseGeocode } from '../places/addressLookup';
import { isCoordinateLabel } from '../places/vietnamArea';
import { type Picker, usePickerState } from './usePicker';

/** Looks up the address of a pickup or drop-off that has only coordinates as its address. */
export function useNamedPoints(picker: Picker): void {
  useNamedPoint(picker, 'pickup');
  useNamedPoint(picker, 'dropoff');
}

function useNamedPoint(picker: Picker, field: 'pickup' | 'dropoff') {
  const point = usePickerState(picker, ({ points }) => points[field]);

  useEffect(() => {
    if (!point || !isCoordinateLabel(point.address)) return;
    reverseGeocode(point.lat, point.lng).then((address) => {
      // The identity check drops an answer for a point that was replaced during the lookup.
      if (isCoordinateLabel(address) || picker.get().points[field] !== point) return;
      const named = { ...point, address };
      picker.setPoint(field, named);
      const draft = useBookingStore.getState();
      // A draft with another address keeps it, and a ride change leaves the draft alone.
      if (picker.mode.change || draft[field]?.address !== point.address) return;
      if (field === 'pickup') draft.setPickup(named);
      else draft.setDropoff(named);
    });
  }, [point, field, picker]);
}
