import { GoongMap } from '@/maps/map/GoongMap';
import type { Ride } from '@/rides/record/ride';
import type { SheetLayout } from '../booking/useSheetLayout';

export interface SearchingMapProps {
  /** None while the booking is on its way. */
  ride: Ride | null;
  sheet: SheetLayout;
  /** The map has been drawn. */
  onDrawn(): void;
}

/** The map while a driver is sought. */
export function SearchingMap({ onDrawn }: SearchingMapProps) {
  return <GoongMap progressiveReveal showsUserLocation showsUserPuck={false} onPresentationReady={onDrawn} />;
}
