import type { NativeStackNavigationProp, NativeStackScreenProps } from '@react-navigation/native-stack';
import type { DriverAuthRoutes, RiderAuthRoutes } from '@/core/screen/routes';

/** The routes of both sign-in stacks, for the screens that are in both. */
export type AuthRoutes = RiderAuthRoutes & DriverAuthRoutes;

export type AuthNavigation = NativeStackNavigationProp<AuthRoutes>;

export type AuthScreenProps<Name extends keyof AuthRoutes> = NativeStackScreenProps<AuthRoutes, Name>;
