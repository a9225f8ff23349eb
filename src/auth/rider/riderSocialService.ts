import { apiClient } from '@/core/api/apiClient';
import { requestWithDeadline } from '@/core/api/requestWithDeadline';
import type { AuthSession } from '@/core/session/sessionTypes';
import { PUBLIC, postPublic, REQUEST_LIMIT_MS } from '@/core/signIn/publicRequest';
import { randomBytes, sha256Base64 } from '@/platform/crypto';

export type SocialProvider = 'google' | 'facebook';

/** "link" adds the provider to the account that is signed in. */
export type SocialMode = 'login' | 'link';

/** The services that the server offers, and the revisions of the documents that a rider has to accept first. */
export interface RiderSocialCapabilities {
  google?: boolean;
  facebook?: boolean;
  privacyVersion: string;
  termsVersion: string;
}

interface SocialStart {
  provider: SocialProvider;
  challenge: string;
  inviteCode?: string;
  privacyVersion: string;
  termsVersion: string;
}

interface SocialExchange {
  attemptId: string;
  ticket: string;
  verifier: string;
}

export const riderSocialService = {
  async capabilities(signal: AbortSignal): Promise<RiderSocialCapabilities> {
    const request = { ...PUBLIC, timeout: REQUEST_LIMIT_MS, signal };
    return (await apiClient.get<RiderSocialCapabilities>('/auth/social/capabilities', request)).data;
  },

  /** Called once the rider has accepted both documents. */
  start(body: SocialStart, mode: SocialMode, signal: AbortSignal) {
    const accepted = { ...body, acceptedPrivacy: true, acceptedTerms: true };
    return post<{ attemptId: string; authorizationUrl: string }>('start', accepted, mode, signal);
  },

  exchange: (body: SocialExchange, mode: SocialMode, signal: AbortSignal) =>
    post<AuthSession>('exchange', body, mode, signal),

  cancel: (attemptId: string, verifier: string): Promise<unknown> =>
    postPublic('/auth/social/cancel', { attemptId, verifier }),
};

function post<Answer>(step: string, body: object, mode: SocialMode, signal: AbortSignal): Promise<Answer> {
  if (mode === 'login') return postPublic<Answer>(`/auth/social/${step}`, body, { signal });
  return requestWithDeadline(
    async (ownSignal) => {
      const request = { timeout: REQUEST_LIMIT_MS, signal: ownSignal };
      return (await apiClient.post<Answer>(`/auth/social/link/${step}`, body, request)).data;
    },
    REQUEST_LIMIT_MS,
    signal,
  );
}

/** A ticket that was requested with the challenge can be used only with the verifier (RFC 7636, S256). */
export async function createPkcePair(): Promise<{ verifier: string; challenge: string }> {
  const verifier = Array.from(randomBytes(32), (byte) => byte.toString(16).padStart(2, '0')).join('');
  const digest = await sha256Base64(verifier);
  return { verifier, challenge: digest.replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '') };
}
