import type { UserRole } from '../config/appVariant';
import { readPhoneMove } from '../session/rememberedPhones';
import { authService } from './authService';

/**
 * The number by which the account of `phone` signs in today. It is another one when this phone never heard that a change
 * was made. Nobody had an account with the new number when the code for it went out: one that exists by now is the same.
 */
export async function presentPhone(role: UserRole, phone: string, signal?: AbortSignal): Promise<string> {
  const move = await readPhoneMove(role);
  if (move?.from !== phone) return phone;
  const { exists } = await authService.checkPhone(move.to, role, signal, 'login');
  return exists ? move.to : phone;
}
