import { answerStatus } from '@/core/api/apiErrors';
import { steadyNow } from '@/core/clock/steadyNow';
import { cancellation } from '@/core/network/actionFailures';
import { authService } from '@/core/signIn/authService';

const ANSWER_VALID_MS = 30_000;
const KNOWN_VERSION = 2;

/** Asks the server whether drivers can register at the moment, and remembers a positive answer for a short time. */
export function createRegistrationGate() {
  let lastYes: { at: number; basic: boolean } | null = null;

  const capabilities = async (signal: AbortSignal) => {
    try {
      return await authService.driverOnboardingCapabilities(signal);
    } catch (error) {
      throw answerStatus(error) === 404 ? closed() : error;
    }
  };

  return {
    /** Throws if the server does not accept this kind of application. */
    async ensureOpen(signal: AbortSignal, kind: 'full' | 'basic' = 'full'): Promise<void> {
      if (signal.aborted) throw cancellation();
      const isFresh = lastYes !== null && steadyNow() - lastYes.at < ANSWER_VALID_MS;
      if (isFresh && (kind === 'full' || lastYes?.basic)) return;

      const { version, directRegistrationEnabled, basicRegistrationEnabled } = await capabilities(signal);
      if (version !== KNOWN_VERSION || directRegistrationEnabled !== true) throw closed();
      const basic = basicRegistrationEnabled === true;
      if (kind === 'basic' && !basic) throw closed();
      lastYes = { at: steadyNow(), basic };
    },

    forgetAnswer() {
      lastYes = null;
    },
  };
}

const closed = () => new Error('Đăng ký tài xế đang được cập nhật. Vui lòng thử lại sau.');
