import { getApiSessionRevision } from '@/core/api/apiToken';

let known = { session: -1, enabled: false };

/** Whether the server accepts rides automatically for this driver, according to its latest answer. */
export const knownAutoAccept = (): boolean => known.session === getApiSessionRevision() && known.enabled;

/** Remembers `autoAcceptEnabled`, if the answer has it. */
export function noteAutoAccept(answer: { autoAcceptEnabled?: unknown } | null | undefined): void {
  const enabled = answer?.autoAcceptEnabled;
  if (typeof enabled === 'boolean') known = { session: getApiSessionRevision(), enabled };
}
