import { createNavigationContainerRef } from '@react-navigation/native';
import type { AppRoutes } from './routes';

/** Navigates and reads the current route from outside the screens. */
export const rootNavigationRef = createNavigationContainerRef<AppRoutes>();

/** Whether the present stack has this screen, and the tab named in `params`. Some screens are missing in some builds. */
export function isRouteThere({ name, params }: { name: keyof AppRoutes; params?: object }): boolean {
  const root = rootNavigationRef.isReady() ? rootNavigationRef.getRootState() : undefined;
  if (!root?.routeNames.includes(name)) return false;
  const tabs = root.routes.find((route) => route.name === name)?.state?.routeNames;
  const { screen } = (params ?? {}) as { screen?: string };
  return !screen || !tabs || tabs.includes(screen);
}
