import { apiClient } from '@/core/api/apiClient';
import { requestWithDeadline } from '@/core/api/requestWithDeadline';
import { PREFERENCE_KEYS, type PreferenceChoices, readPreferenceChoices } from './preferenceChoices';

const LIMIT_MS = 5_000;

/**
 * The choices on the server, for the account of `token`. Only the caller learns of a failure: no notice appears, and
 * nobody is signed out.
 */
export const preferencesService = {
  read(token: string, signal: AbortSignal): Promise<PreferenceChoices> {
    return request(token, signal, (options) => apiClient.get('/me/preferences', options));
  },

  /** Saves each choice only if the server has none yet. Returns all choices of the account. */
  fillGaps(token: string, preferences: PreferenceChoices, signal: AbortSignal): Promise<PreferenceChoices> {
    const body = { preferences, onlyIfUnset: true };
    return request(token, signal, (options) => apiClient.patch('/me/preferences', body, options));
  },

  /** Throws unless the server returns every choice as it was sent. */
  async save(token: string, preferences: PreferenceChoices, signal: AbortSignal): Promise<PreferenceChoices> {
    const body = { preferences, onlyIfUnset: false };
    const saved = await request(token, signal, (options) => apiClient.patch('/me/preferences', body, options));
    const isSaved = PREFERENCE_KEYS.every((key) => preferences[key] === undefined || preferences[key] === saved[key]);
    if (!isSaved) throw new Error('The server has not saved the choices.');
    return saved;
  },
};

const optionsFor = (token: string, signal: AbortSignal) => ({
  headers: { Authorization: `Bearer ${token}` },
  timeout: LIMIT_MS,
  signal,
  skipAuthSignOut: true,
  skipTransientReadRetry: true,
  skipNetworkNotice: true,
});

function request(
  token: string,
  signal: AbortSignal,
  send: (options: ReturnType<typeof optionsFor>) => Promise<{ data: unknown }>,
): Promise<PreferenceChoices> {
  const run = async (own: AbortSignal) => {
    const { data } = await send(optionsFor(token, own));
    const { preferences } = (data ?? {}) as { preferences?: unknown };
    if (typeof preferences !== 'object' || preferences === null || Array.isArray(preferences)) {
      throw new Error('The answer holds no choices.');
    }
    return readPreferenceChoices(preferences);
  };
  return requestWithDeadline(run, LIMIT_MS, signal, { skipNetworkNotice: true });
}
