import { CommonActions } from '@react-navigation/native';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import type { AppRoutes } from '@/core/screen/routes';

type WorkRoutes = Pick<AppRoutes, 'DriverDeliveries' | 'DriverDeliveryRun' | 'DriverDelivery' | 'DriverCodCases'>;

const WORK: Record<keyof WorkRoutes, true> = {
  DriverDeliveries: true,
  DriverDeliveryRun: true,
  DriverDelivery: true,
  DriverCodCases: true,
};

/**
 * Opens one of the driver's parcel screens. If it is open already, the driver goes back to it, so that they need few
 * presses to get home. If a ride was opened since, the screen opens above it instead: going back would close the ride.
 */
export function openWork<Name extends keyof WorkRoutes>(name: Name, params?: WorkRoutes[Name]): void {
  const routes = rootNavigationRef.isReady() && rootNavigationRef.getRootState()?.routes;
  if (!routes) return;
  const since = routes.slice(routes.findLastIndex((route) => route.name === name));
  rootNavigationRef.dispatch(CommonActions.navigate(name, params, { pop: since.every((route) => route.name in WORK) }));
}
