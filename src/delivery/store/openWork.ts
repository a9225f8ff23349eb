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
 * Leads a driver to one of their parcel screens. Where it is open already they go back to it, so the way home stays short
 * on a long day. A ride opened since is not closed for that.
 */
export function openWork<Name extends keyof WorkRoutes>(name: Name, params?: WorkRoutes[Name]): void {
  const routes = rootNavigationRef.isReady() && rootNavigationRef.getRootState()?.routes;
  if (!routes) return;
  const since = routes.slice(routes.findLastIndex((route) => route.name === name));
  rootNavigationRef.dispatch(CommonActions.navigate(name, params, { pop: since.every((route) => route.name in WORK) }));
}
