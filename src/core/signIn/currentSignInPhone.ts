import type { UserRole } from '../config/appVariant';
import { readPhoneMove } from '../session/rememberedPhones';
import { authService } from './authService';

/**
 * The number by which the account of `phone` signs in today. It is another one when this phone never heard that a change
 * was made: then nobody has the former number any more. If somebody has it, the change was not made, and an account with
 * the other number is a stranger's.
 */
export async function currentSignInPhone(role: UserRole, phone: string, signal?: AbortSignal): Promise<string> {
  const move = await readPhoneMove(role);
  if (move?.from !== phone) return phone;
  const hasAccount = async (number: string) => (await authService.checkPhone(number, role, signal, 'login')).exists;
  return !(await hasAccount(phone)) && (await hasAccount(move.to)) ? move.to : phone;
}
