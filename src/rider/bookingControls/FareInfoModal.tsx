import type { VehicleCatalogItem } from '@/rides/vehicles/vehicleItem';

interface FareInfoModalProps {
  /** None: closed. */
  vehicle: VehicleCatalogItem | null;
  onClose(): void;
}

/** What a vehicle's price is made of. */
export function FareInfoModal(_props: FareInfoModalProps) {
  return null;
}
