/*
 * Provides the one-time code for signing in, as a CodeSource. request takes a kept code if there
 * is one and otherwise lets sendCode get and keep a new one; verify exchanges its challenge and
 * the digits for a session, which goes to the auth store.
 */
import { useRef, useState } from 'react';
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';
import { loginOtpService } from '@/core/signIn/loginOtpService';
import { keepPendingLoginOtp, type PendingLoginOtp, readPendingLoginOtp } from '@/core/signIn/pendingLoginOtp';
import { useSecondsUntil } from '../code/useSecondsUntil';
import type { CodeSource } from './codeSource';

const LONGEST_VALIDITY_MS = 300_000;

/**
 * The code that signs the user in. A valid code is kept for a restart of the app, because no other one can be requested
 * before it expires.
 */
export function useLoginCode(role: UserRole, phone: string): CodeSource {
  const [sent, setSent] = useState<PendingLoginOtp | null>(null);
  const remainingSeconds = useSecondsUntil(sent?.expiresAt ?? 0);
  // Updated before the state is rendered, so mayRequest sees a new code at once. With no code the
  // expiry counts as 0, and a request is allowed.
  const latest = useRef(sent);

  return {
    remainingSeconds,
    isReady: sent !== null,

    async request(signal) {
      latest.current = (await readPendingLoginOtp(role, phone)) ?? (await sendCode(role, phone));
      setSent(latest.current);
      // After an abort the code is still kept, and null keeps the caller silent.
      return signal.aborted ? null : true;
    },

    async verify(code, signal) {
      if (!sent) throw new Error('No code was sent');
      const session = await loginOtpService.verify(role, phone, sent.challenge, code, signal);
      if (!signal.aborted) await useAuthStore.getState().acceptOtpSession(session, signal);
    },

    mayRequest: async () => steadyNow() >= (latest.current?.expiresAt ?? 0),
  };
}

async function sendCode(role: UserRole, phone: string): Promise<PendingLoginOtp> {
  const { challenge, expiresAt, serverTime } = await loginOtpService.request(role, phone);
  // Both times come from the server, so a wrong clock on the phone does not matter. From 10:02:00
  // to 10:05:00 gives 180,000 ms, which is then added to steadyNow(). A missing or unreadable date
  // gives NaN, which fails the range check below.
  const validMs = Date.parse(expiresAt ?? '') - Date.parse(serverTime ?? '');
  if (!challenge || !(validMs > 0 && validMs <= LONGEST_VALIDITY_MS)) throw new Error('Unusable code');
  const code = { role, phone, challenge, expiresAt: steadyNow() + validMs };
  keepPendingLoginOtp(code);
  return code;
}
