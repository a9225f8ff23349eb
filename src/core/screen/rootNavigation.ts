import { createNavigationContainerRef } from '@react-navigation/native';
import type { DriverAuthRoutes, DriverRoutes, RiderAuthRoutes, RiderRoutes } from './routes';

/** Navigates and reads the current route from outside the screens. Only one role's routes exist at a time. */
export const rootNavigationRef = createNavigationContainerRef<
  RiderAuthRoutes & DriverAuthRoutes & RiderRoutes & DriverRoutes
>();
