// Sign-in of riders through another service. Here a page with two buttons stands in for that service.
import { createHash, randomBytes, randomUUID } from 'node:crypto';
import { z } from 'zod';
import { CURRENT_LEGAL_REVISIONS } from '../src/core/config/legalRevisions.ts';
import {
  type Account,
  accept,
  accountById,
  createAccount,
  inviterIdOf,
  isEmailTaken,
  signIn,
} from './base/accounts.ts';
import { now } from './base/clock.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { keep } from './base/state.ts';

/**
 * An attempt begun at 0 ms can be used up to 599 999; at 600 000 `openAttempt` refuses it, since
 * its comparison is strict.
 */
const ATTEMPT_MS = 10 * 60_000;
const RETURN_URL = 'kivra-local://oauth/rider';

interface Attempt {
  id: string;
  provider: 'google' | 'facebook';
  /**
   * Hash of a verifier that the client sends only with the exchange or a cancel, so the attempt id
   * alone is enough for neither.
   */
  challenge: string;
  /**
   * Given out in the link of the authorize page, not in the answer to the start request, so the
   * client gets it by way of that page.
   */
  ticket: string;
  inviteCode?: string;
  linkTo: string | null; // the signed-in account that is to be linked, if any
  expiresAt: number;
  accountId: string | null; // once exchanged
}

const state = keep('socialSignIn', () => ({
  attempts: new Map<string, Attempt>(),
  accounts: new Map<string, string>(), // account id by provider
}));

/**
 * The 43 characters are a SHA-256 digest in base64url without padding: 256 bits at 6 a character.
 * The literals make a start with an outdated revision or a missing consent fail here, which is why
 * `accountOf` can record both acceptances later without asking again.
 */
const start = z.strictObject({
  provider: z.enum(['google', 'facebook']),
  challenge: z.string().regex(/^[A-Za-z0-9_-]{43}$/),
  inviteCode: z.string().optional(),
  privacyVersion: z.literal(CURRENT_LEGAL_REVISIONS.riderPrivacy),
  termsVersion: z.literal(CURRENT_LEGAL_REVISIONS.riderTerms),
  acceptedPrivacy: z.literal(true),
  acceptedTerms: z.literal(true),
});
const exchange = z.strictObject({
  attemptId: z.string(),
  ticket: z.string(),
  verifier: z.string().regex(/^[0-9a-f]{64}$/),
});

export const socialSignIn: Resource = {
  routes({ anyone, rider }) {
    anyone.get('/auth/social/capabilities', {}, () => ({
      google: true,
      facebook: true,
      privacyVersion: CURRENT_LEGAL_REVISIONS.riderPrivacy,
      termsVersion: CURRENT_LEGAL_REVISIONS.riderTerms,
    }));

    // Shared by both start routes. `linkTo` is null for a sign-in and the rider's account id for a
    // link; the link exchange compares it.
    const begin = (body: z.infer<typeof start>, host: string | undefined, linkTo: string | null) => {
      const { provider, challenge, inviteCode } = body;
      const id = randomUUID();
      const ticket = randomBytes(32).toString('base64url');
      const expiresAt = now() + ATTEMPT_MS;
      state.attempts.set(id, { id, provider, challenge, ticket, inviteCode, linkTo, expiresAt, accountId: null });
      // Built on the Host header of the request, so the page opens under the address by which the
      // client reached the service.
      return { attemptId: id, authorizationUrl: `http://${host}/auth/social/authorize/${id}` };
    };
    anyone.post('/auth/social/start', { body: start }, ({ body, request }) => begin(body, request.headers.host, null));
    rider.post('/auth/social/link/start', { body: start }, ({ body, request, account }) =>
      begin(body, request.headers.host, account.id),
    );

    anyone.get('/auth/social/authorize/:id', {}, ({ params, reply }) => {
      const attempt = openAttempt(params.id);
      reply.type('text/html; charset=utf-8');
      return `<!doctype html><html lang="vi"><meta name="viewport" content="width=device-width">
<title>Đăng nhập</title><body style="padding: 32px 20px; font: 18px/2.4 system-ui">
<a href="${RETURN_URL}?attempt=${attempt.id}&amp;ticket=${attempt.ticket}">Tiếp tục</a><br>
<a href="${RETURN_URL}?attempt=${attempt.id}&amp;error=SOCIAL_CANCELLED">Huỷ</a>
<script>
  // Browsers cannot open the address of the app. So the page that opened this one gets the answer as a message.
  onclick = event => {
    if (!opener || !event.target.search) return;
    event.preventDefault();
    opener.postMessage(event.target.search, '*');
  };
</script></body></html>`;
    });

    anyone.post('/auth/social/exchange', { body: exchange }, ({ body }) => {
      const attempt = checkedAttempt(body);
      // A repeated exchange of the same attempt finds the id stored by the first one and gets the
      // same account, even if the provider has been linked to another account since.
      const account = accountById(attempt.accountId ?? '') ?? accountOf(attempt);
      attempt.accountId = account.id;
      return {
        ...signIn(account),
        ...(attempt.inviteCode ? { referralBinding: { ok: true, code: attempt.inviteCode } } : {}),
      };
    });
    rider.post('/auth/social/link/exchange', { body: exchange }, ({ body, account }) => {
      const attempt = checkedAttempt(body);
      // An attempt from the sign-in route has null here and so never matches an account.
      if (attempt.linkTo !== account.id) refuse(403, 'Yêu cầu liên kết không thuộc tài khoản này.');
      attempt.accountId = account.id;
      // Replaces the account this provider led to before; from now on `accountOf` finds this one.
      state.accounts.set(attempt.provider, account.id);
      return signIn(account);
    });

    anyone.post(
      '/auth/social/cancel',
      { body: z.strictObject({ attemptId: z.string(), verifier: z.string() }) },
      ({ body }) => {
        const attempt = state.attempts.get(body.attemptId);
        // An unknown id or a wrong verifier deletes nothing, yet the answer stays the same, so a
        // cancel can be repeated.
        if (attempt && challengeOf(body.verifier) === attempt.challenge) state.attempts.delete(attempt.id);
        return { ok: true };
      },
    );
  },
};

/**
 * Hashes the hex digits of the verifier as text, not the bytes they spell. A client must do the
 * same or its challenge will not match.
 */
const challengeOf = (verifier: string) => createHash('sha256').update(verifier).digest('base64url');

function openAttempt(id: string): Attempt {
  const attempt = state.attempts.get(id);
  return attempt && attempt.expiresAt > now() ? attempt : refuse(404, 'Lần đăng nhập này đã hết hạn.');
}

function checkedAttempt({ attemptId, ticket, verifier }: z.infer<typeof exchange>) {
  const attempt = openAttempt(attemptId);
  if (attempt.ticket !== ticket || challengeOf(verifier) !== attempt.challenge) {
    refuse(400, 'Lần đăng nhập này không hợp lệ.');
  }
  return attempt;
}

/** The account of a rider who signs in this way. A new one has no phone number: the app asks for it before booking. */
function accountOf({ provider, inviteCode }: Attempt): Account {
  const known = accountById(state.accounts.get(provider) ?? '');
  if (known) return known;
  const email = `${provider}@example.com`;
  if (isEmailTaken('rider', email)) {
    refuse(409, 'Email này thuộc tài khoản đăng nhập bằng cách khác.', 'SOCIAL_ACCOUNT_LINK_REQUIRED');
  }
  const referrerId = inviterIdOf(inviteCode);
  const account = createAccount('rider', '', { name: 'Đỗ Thanh Mai', email, emailVerified: true, referrerId });
  accept(account, 'RIDER_PRIVACY', CURRENT_LEGAL_REVISIONS.riderPrivacy);
  accept(account, 'RIDER_TERMS', CURRENT_LEGAL_REVISIONS.riderTerms);
  state.accounts.set(provider, account.id);
  return account;
}
