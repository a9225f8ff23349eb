import { markActionConnectionFailure, wasNeverSent } from '@/core/network/actionFailures';
import { createNetworkAction } from '@/core/network/networkAction';
import { contactOtpOutcomeUncertain } from './contactChangeRules';

/**
 * Sends what a press has set off, and nothing aborts it any more. Waits for the connection first: what was never sent has
 * changed nothing, and no code was asked for.
 */
export async function sendWhenConnected<Answer>(send: (signal: AbortSignal) => Promise<Answer>): Promise<Answer> {
  const { signal } = new AbortController();
  const connection = createNetworkAction(signal);
  try {
    await connection.beforeRequest();
  } catch (error) {
    markActionConnectionFailure(error);
    throw error;
  } finally {
    connection.dispose();
  }
  try {
    return await send(signal);
  } catch (error) {
    markActionConnectionFailure(error, true);
    throw error;
  }
}

/** Whether a failed write may have been carried out all the same. */
export const mayHaveArrived = (error: unknown): boolean => !wasNeverSent(error) && contactOtpOutcomeUncertain(error);
