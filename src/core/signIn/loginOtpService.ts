import { randomUUID } from '@/platform/crypto';
import type { UserRole } from '../config/appVariant';
import type { AuthSession } from '../session/sessionTypes';
import { driverLoginDevice } from './driverLoginDevice';
import { type OtpRequestResult, otpRequestKey, requestOtpOnce } from './otpRequests';
import { postCodeCheck, postUninterrupted } from './publicRequest';

const MOST_CLIENT_IDS = 10;
const clientIds = new Map<string, string>();

/** Sign-in by one-time code in place of the PIN. */
export const loginOtpService = {
  async request(role: UserRole, phone: string): Promise<OtpRequestResult> {
    const clientId = role === 'driver' ? await driverLoginDevice() : clientIdOf(`${role}:${phone}`);
    const send = () => postUninterrupted<OtpRequestResult>('/auth/login-otp/request', { role, phone, clientId });
    return requestOtpOnce(otpRequestKey('login', role, phone), clientId, send);
  },

  async verify(
    role: UserRole,
    phone: string,
    challenge: string,
    code: string,
    signal?: AbortSignal,
  ): Promise<AuthSession> {
    const body = { role, phone, challenge, code };
    const session = await postCodeCheck<AuthSession | null>('/auth/login-otp/verify', body, signal);
    const profile = session?.profile;
    const isAsked = session?.token && profile?.id && profile.role === role && profile.phone === phone;
    if (!isAsked) throw new Error('Chưa đăng nhập được. Vui lòng thử lại.');
    return session;
  },
};

/** One id per run and number, so that a repeated request gets the first answer. */
function clientIdOf(rolePhone: string): string {
  const known = clientIds.get(rolePhone);
  if (known) return known;
  const [oldest] = clientIds.keys();
  if (clientIds.size >= MOST_CLIENT_IDS && oldest) clientIds.delete(oldest);
  const id = randomUUID();
  clientIds.set(rolePhone, id);
  return id;
}
