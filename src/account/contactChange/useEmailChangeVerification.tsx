import { useFocusEffect } from '@react-navigation/native';
import { type ReactElement, useCallback, useRef, useState } from 'react';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { normalizeEmail } from '../contact/emailVerificationService';
import { EmailVerificationModal } from './EmailVerificationModal';

const CANCELLED = 'EMAIL_VERIFICATION_CANCELLED';

interface RunningVerification {
  resolve(proof: string): void;
  reject(error: Error): void;
  stopListening(): void;
}

interface EmailChangeVerification {
  /**
   * Lets the user prove that a new address is theirs, and returns the proof that the save needs. They will look the
   * code up in another app, so `signal` must not be aborted in the background (see `waitForUser` of `useAuthAction`).
   */
  verifyEmail(email: string, signal?: AbortSignal): Promise<string>;
  /** The page for the code, to be shown in place of the screen's own content. Null if no verification runs. */
  verification: ReactElement | null;
  verifying: boolean;
}

/** For a screen that saves a new e-mail address. */
export function useEmailChangeVerification(): EmailChangeVerification {
  const account = useAuthStore(signedInAccount);
  const [email, setEmail] = useState<string | null>(null);
  const running = useRef<RunningVerification>(null);

  const end = useCallback((settle: (verification: RunningVerification) => void) => {
    const verification = running.current;
    if (!verification) return;
    running.current = null;
    verification.stopListening();
    setEmail(null);
    settle(verification);
  }, []);
  const cancel = useCallback(() => end(({ reject }) => reject(cancelled('Đã huỷ xác minh Gmail.'))), [end]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a verification ends with its account
  useFocusEffect(useCallback(() => cancel, [cancel, account]));

  const verifyEmail = useCallback(
    async (address: string, signal?: AbortSignal) => {
      if (running.current) throw cancelled('Đang xác minh Gmail.');
      if (!useAuthStore.getState().token || signal?.aborted) throw cancelled('Đã huỷ xác minh Gmail.');
      signal?.addEventListener('abort', cancel);
      const stopListening = () => signal?.removeEventListener('abort', cancel);
      setEmail(normalizeEmail(address));
      return new Promise<string>((resolve, reject) => {
        running.current = { resolve, reject, stopListening };
      });
    },
    [cancel],
  );

  const verification = email && (
    <EmailVerificationModal
      key={`${email} ${account}`}
      email={email}
      onVerified={(proof) => end(({ resolve }) => resolve(proof))}
      onCancel={cancel}
    />
  );
  return { verifyEmail, verification: verification || null, verifying: email !== null };
}

/** Whether the user has cancelled or left. The save then ends without a message. */
export const isEmailVerificationCancelled = (error: unknown): boolean =>
  (error as { code?: unknown } | null)?.code === CANCELLED;

const cancelled = (message: string) => Object.assign(new Error(message), { code: CANCELLED });
