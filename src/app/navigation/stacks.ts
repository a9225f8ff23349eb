import { isDriverApp } from '@/core/config/appVariant';
import { DriverAuthStack, DriverStack, RiderAuthStack, RiderStack } from './lazyStacks';

/** The screens of this app for somebody signed in, or for anybody else. */
export function stackOf(signedIn: boolean) {
  if (signedIn) return isDriverApp() ? DriverStack : RiderStack;
  return isDriverApp() ? DriverAuthStack : RiderAuthStack;
}
