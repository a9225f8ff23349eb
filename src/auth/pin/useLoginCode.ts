import { useRef, useState } from 'react';
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';
import { loginOtpService } from '@/core/signIn/loginOtpService';
import { useSecondsUntil } from '../code/useSecondsUntil';
import type { CodeSource } from './codeSource';

const LONGEST_VALIDITY_MS = 300_000;

/** The code that signs in by itself. */
export function useLoginCode(role: UserRole, phone: string): CodeSource {
  const [challenge, setChallenge] = useState<string | null>(null);
  const [deadline, setDeadline] = useState(0);
  const remainingSeconds = useSecondsUntil(deadline);
  const latestDeadline = useRef(deadline);

  return {
    remainingSeconds,
    isReady: challenge !== null,

    async request(signal) {
      const answer = await loginOtpService.request(role, phone);
      const validMs = Date.parse(answer.expiresAt ?? '') - Date.parse(answer.serverTime ?? '');
      if (!answer.challenge || !(validMs > 0 && validMs <= LONGEST_VALIDITY_MS)) throw new Error('Unusable code');
      latestDeadline.current = steadyNow() + validMs;
      setDeadline(latestDeadline.current);
      setChallenge(answer.challenge);
      return signal.aborted ? null : true;
    },

    async verify(code, signal) {
      if (!challenge) throw new Error('No code was sent');
      const session = await loginOtpService.verify(role, phone, challenge, code, signal);
      if (!signal.aborted) await useAuthStore.getState().acceptOtpSession(session, signal);
    },

    mayRequest: async () => steadyNow() >= latestDeadline.current,
  };
}
