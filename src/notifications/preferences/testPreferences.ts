/*
 * Answers preference requests from one object that PATCH changes in place, so a test can read or
 * edit the server's state directly.
 */
import { type ReceivedRequest, scriptServer } from '@/core/api/scriptedServer';
import type { PreferenceChoices } from './preferenceChoices';

/** For tests: a server that keeps an account's choices as the real one does. */
export function keepChoices(choices: PreferenceChoices = {}) {
  const keep = ({ body }: ReceivedRequest) => {
    const { preferences, onlyIfUnset } = body as { preferences: PreferenceChoices; onlyIfUnset: boolean };
    // With onlyIfUnset the existing choices are spread last and win: a kept false stays false when
    // true is sent.
    Object.assign(choices, onlyIfUnset ? { ...preferences, ...choices } : preferences);
    return { data: { preferences: { ...choices } } };
  };
  const server = scriptServer({
    'GET /me/preferences': () => ({ data: { preferences: { ...choices } } }),
    'PATCH /me/preferences': keep,
  });
  return { ...server, choices, keep };
}
