import type { useAuthAction } from '@/core/screen/useAuthAction';
import { isSignedIn } from '@/core/session/authStore';

/**
 * Shows an alert as an action of the screen: until it is closed, nothing else can be done there. `show` gets the test
 * whether the alert still concerns the user.
 */
export function runNotice(
  action: Pick<ReturnType<typeof useAuthAction>, 'run'>,
  show: (isCurrent: () => boolean) => Promise<void>,
): Promise<unknown> {
  return action.run('notice', (_, isCurrent) => show(() => isCurrent() && !isSignedIn()));
}
