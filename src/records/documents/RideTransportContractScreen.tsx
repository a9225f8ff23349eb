/*
 * Takes the ride and the VAT amount from the route and shows the contract. The route's name
 * decides the viewer's role, and a missing VAT amount counts as zero.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import type { AppRoutes } from '@/core/screen/routes';
import { RideTransportContractModal } from './RideTransportContractModal';

/** The contract as a page of its own. */
export function RideTransportContractScreen() {
  const { name, params } = useRoute<RouteProp<AppRoutes, 'RiderTransportContract' | 'DriverTransportContract'>>();
  return (
    <RideTransportContractModal
      rideId={params.rideId}
      viewerRole={name === 'DriverTransportContract' ? 'driver' : 'rider'}
      includedVatAmount={params.includedVatAmount ?? 0}
    />
  );
}
