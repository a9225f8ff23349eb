import { useNavigation } from '@react-navigation/native';
import type { AppRoutes } from './routes';

/** Tells which screens the present stack has: what leads to one that is missing is left out. */
export function useHasRoute(): (name: keyof AppRoutes) => boolean {
  const routeNames: readonly string[] = useNavigation().getState()?.routeNames ?? [];
  return (name) => routeNames.includes(name);
}
