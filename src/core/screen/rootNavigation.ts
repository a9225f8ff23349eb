import { createNavigationContainerRef } from '@react-navigation/native';
import type { AppRoutes } from './routes';

/** Navigates and reads the current route from outside the screens. */
export const rootNavigationRef = createNavigationContainerRef<AppRoutes>();
