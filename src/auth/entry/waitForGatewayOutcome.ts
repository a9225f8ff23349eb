import type { CodeStatus } from './registrationChallenge';

const PAUSE_MS = 10_000;

/** Asks the server until it knows whether the text message was sent. Undefined if the code expires first. */
export async function waitForGatewayOutcome(
  ask: () => Promise<CodeStatus>,
  signal: AbortSignal,
): Promise<string | undefined> {
  while (!signal.aborted) {
    const answer = await ask().catch(() => null);
    if (answer?.gatewayOutcome) return answer.gatewayOutcome;
    if (answer?.status === 'EXPIRED' || answer?.status === 'UNAVAILABLE') return undefined;
    await pause(PAUSE_MS, signal);
  }
}

function pause(ms: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      signal.removeEventListener('abort', end);
      resolve();
    };
    const timer = setTimeout(end, ms);
    signal.addEventListener('abort', end);
    if (signal.aborted) end();
  });
}
