import { StyleSheet, View } from 'react-native';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import { RideProximityNotice } from '@/rides/display/RideProximityNotice';
import { nearbyRideProximityTarget } from '@/rides/record/proximityTarget';
import { BrandLogo } from '@/ui/headers/BrandLogo';
import { BRAND_LOGO_SIZE } from '@/ui/headers/brand';
import { HomeScreenHeader } from '@/ui/rider/HomeScreenHeader';
import { SPACING } from '@/ui/theme/tokens';
import { useDriverStore } from '../dispatch/driverStore';
import { useHome, useSeenLocation } from './home';

/** Menu, brand and invite. Below them, a notice when the next point of the ride is near. */
export function DashboardTopBar() {
  const openPanel = useHome((home) => home.openPanel);
  const isFollowedRide = useHome(({ gates }) => gates.locationActive && gates.isOnRide);
  return (
    <View pointerEvents="box-none" style={styles.top}>
      <View onLayout={useHome(({ layout }) => layout.measureTopBar)}>
        <HomeScreenHeader onMenuPress={() => openPanel('menu')} onReferralQrPress={() => openPanel('referralQr')}>
          <BrandLogo inverse size={BRAND_LOGO_SIZE.homeHeader} />
        </HomeScreenHeader>
      </View>
      {isFollowedRide && <NearPoint />}
    </View>
  );
}

function NearPoint() {
  const ride = useDriverStore((state) => state.activeRide);
  const driver = useSeenLocation();
  const target = nearbyRideProximityTarget(ride, driver, isSimulatorRuntime());
  if (!target) return null;
  return (
    <View pointerEvents="none" style={styles.notice}>
      <RideProximityNotice title={target.title} kind={target.kind} />
    </View>
  );
}

const styles = StyleSheet.create({
  top: { position: 'absolute', top: 0, left: 0, right: 0 },
  notice: { alignItems: 'center', padding: SPACING.md },
});
