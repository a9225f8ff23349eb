import { type RouteProp, useRoute } from '@react-navigation/native';
import type { AppRoutes } from '@/core/screen/routes';
import { AdaptiveScreen } from '@/ui/theme/AdaptiveScreen';
import { RideTransportContractModal } from './RideTransportContractModal';

/** The contract as a page of its own. */
export function RideTransportContractScreen() {
  const { name, params } = useRoute<RouteProp<AppRoutes, 'RiderTransportContract' | 'DriverTransportContract'>>();
  return (
    <AdaptiveScreen>
      <RideTransportContractModal
        rideId={params.rideId}
        viewerRole={name === 'DriverTransportContract' ? 'driver' : 'rider'}
        includedVatAmount={params.includedVatAmount ?? 0}
      />
    </AdaptiveScreen>
  );
}
