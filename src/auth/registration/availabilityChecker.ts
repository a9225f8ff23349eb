export interface AvailabilityResult {
  available: boolean;
  /** What the user reads if it is not available. */
  message?: string;
  /** The server's own spelling of a referral code. */
  code?: string;
}

interface RunningCheck {
  key: string;
  controller: AbortController;
  answer: Promise<AvailabilityResult | undefined>;
}

/**
 * Asks the server about one field. The same question shares the running request, another one aborts it. Undefined means
 * that the answer is not needed any more.
 */
export function createAvailabilityChecker(remembersAnswers: boolean, showChecking: (checking: boolean) => void) {
  let isOpen = false;
  let running: RunningCheck | null = null;
  let lastAnswer: { key: string; result: AvailabilityResult } | null = null;

  /** Aborts the running check and forgets the last answer. */
  const forget = () => {
    running?.controller.abort();
    running = null;
    lastAnswer = null;
    showChecking(false);
  };

  const ask = async (
    key: string,
    { signal }: AbortController,
    run: (signal: AbortSignal) => Promise<AvailabilityResult>,
  ) => {
    await Promise.resolve(); // so that `running` is set before the check can end
    try {
      const result = signal.aborted ? undefined : await run(signal);
      if (signal.aborted || !result) return undefined;
      if (remembersAnswers) lastAnswer = { key, result };
      return result;
    } catch (error) {
      if (signal.aborted) return undefined;
      throw error;
    } finally {
      if (running?.controller.signal === signal) {
        running = null;
        showChecking(false);
      }
    }
  };

  return {
    forget,

    /** Returns the function that closes the checker. After that, every question is answered with undefined. */
    open() {
      isOpen = true;
      return () => {
        isOpen = false;
        forget();
      };
    },

    check(
      key: string,
      run: (signal: AbortSignal) => Promise<AvailabilityResult>,
    ): Promise<AvailabilityResult | undefined> {
      if (!isOpen) return Promise.resolve(undefined);
      if (running?.key === key) return running.answer;
      if (lastAnswer?.key === key) return Promise.resolve(lastAnswer.result);
      running?.controller.abort();
      const controller = new AbortController();
      const answer = ask(key, controller, run);
      running = { key, controller, answer };
      showChecking(true);
      return answer;
    },
  };
}
