import type { AxiosRequestConfig } from 'axios';
import { apiClient } from '../api/apiClient';
import { answerStatus, isOutcomeUnknown } from '../api/apiErrors';
import { requestWithDeadline } from '../api/requestWithDeadline';
import type { UserRole } from '../config/appVariant';
import { REQUEST_LIMIT_MS } from './publicRequest';

const STATUS_UNKNOWN = 'Chưa kiểm tra được mật khẩu. Vui lòng thử lại.';

/** Six digits. */
export const isValidLoginPin = (pin: string) => /^[0-9]{6}$/.test(pin);
export const isValidPin = isValidLoginPin;

/** Whether the signed-in account has a PIN. */
export async function getInitialPinStatus(role: UserRole, signal?: AbortSignal): Promise<{ hasPin: boolean }> {
  const answer = await withPin<{ hasPin?: unknown } | null>(role, signal, { method: 'GET' });
  if (typeof answer?.hasPin !== 'boolean') throw new Error(STATUS_UNKNOWN);
  return { hasPin: answer.hasPin };
}

/** Sets the first PIN. If the answer leaves open whether it was saved, asks the server whether the account has a PIN. */
export async function saveInitialPin(role: UserRole, password: string, signal?: AbortSignal): Promise<void> {
  try {
    const answer = await withPin<{ ok?: unknown } | null>(role, signal, { method: 'POST', data: { password } });
    if (answer?.ok !== true) throw new Error('Chưa xác nhận được việc lưu mật khẩu.');
  } catch (error) {
    if (signal?.aborted) throw error;
    const isConflict = answerStatus(error) === 409;
    if (!isConflict && !isOutcomeUnknown(error)) throw error;
    const status = await getInitialPinStatus(role, signal).catch(() => null);
    if (status?.hasPin) return;
    throw isConflict ? new Error(STATUS_UNKNOWN) : error;
  }
}

function withPin<Answer>(
  role: UserRole,
  signal: AbortSignal | undefined,
  request: AxiosRequestConfig,
): Promise<Answer> {
  return requestWithDeadline(
    async (ownSignal) => {
      const options = { skipTransientReadRetry: true, timeout: REQUEST_LIMIT_MS, signal: ownSignal };
      return (await apiClient.request<Answer>({ url: `/auth/${role}/pin`, ...options, ...request })).data;
    },
    REQUEST_LIMIT_MS,
    signal,
  );
}
