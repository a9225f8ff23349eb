import type { useAuthAction } from '@/core/screen/useAuthAction';
import { isSignedIn } from '@/core/session/authStore';

/**
 * Shows an alert as an action of the screen, so that nothing else can be done there until it is closed. `show` gets a
 * function that says whether the alert still concerns the user.
 */
export function runNotice(
  action: Pick<ReturnType<typeof useAuthAction>, 'run'>,
  show: (isCurrent: () => boolean) => Promise<void>,
): Promise<unknown> {
  return action.run('notice', (_, isCurrent) => show(() => isCurrent() && !isSignedIn()));
}
