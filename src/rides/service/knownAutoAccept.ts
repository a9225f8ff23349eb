import { getApiSessionRevision } from '@/core/api/apiToken';

let known = { session: -1, enabled: false };

/** Whether the service accepts rides for this driver, as the newest answer had it. */
export const knownAutoAccept = (): boolean => known.session === getApiSessionRevision() && known.enabled;

/** Keeps what an answer says of it, if it does. */
export function noteAutoAccept(answer: { autoAcceptEnabled?: unknown } | null | undefined): void {
  const enabled = answer?.autoAcceptEnabled;
  if (typeof enabled === 'boolean') known = { session: getApiSessionRevision(), enabled };
}
