import { useNavigation } from '@react-navigation/native';
import type { AppRoutes } from './routes';

/** Tells whether the present stack has a screen. Leave out a button that would lead to a missing one. */
export function useHasRoute(): (name: keyof AppRoutes) => boolean {
  const routeNames: readonly string[] = useNavigation().getState()?.routeNames ?? [];
  return (name) => routeNames.includes(name);
}
