import { apiClient } from '@/core/api/apiClient';
import { requestWithDeadline } from '@/core/api/requestWithDeadline';
import { PREFERENCE_KEYS, type PreferenceChoices, readPreferenceChoices } from './preferenceChoices';

const LIMIT_MS = 5_000;

/** The choices as the server keeps them, always for the account of `token`. Nobody hears of a failure but the caller. */
export const preferencesService = {
  read(token: string, signal: AbortSignal): Promise<PreferenceChoices> {
    return request(token, signal, (options) => apiClient.get('/me/preferences', options));
  },

  /** Sets only what the account never chose anywhere. Answers all its choices. */
  fillGaps(token: string, preferences: PreferenceChoices, signal: AbortSignal): Promise<PreferenceChoices> {
    const body = { preferences, onlyIfUnset: true };
    return request(token, signal, (options) => apiClient.patch('/me/preferences', body, options));
  },

  /** Fails unless the server answers every choice as it was sent. */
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
