import { markActionConnectionFailure, wasNeverSent } from '@/core/network/actionFailures';
import { createNetworkAction } from '@/core/network/networkAction';
import { contactOtpOutcomeUncertain } from './contactChangeRules';

/**
 * Waits for the connection, then sends. If the phone stays offline, nothing is sent, so nothing has changed and no code
 * was requested. Once sent, the request is not aborted, even if the user leaves.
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

/** Whether the server may have carried out the failed write. */
export const mayHaveArrived = (error: unknown): boolean => !wasNeverSent(error) && contactOtpOutcomeUncertain(error);
