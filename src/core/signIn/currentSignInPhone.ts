import type { UserRole } from '../config/appVariant';
import { readPhoneMove } from '../session/rememberedPhones';
import { authService } from './authService';

/**
 * The number with which the account of `phone` signs in now. The account may have moved to another number without this
 * phone getting the answer. Then no account has the former number any more. If an account still has it, the change was
 * not made, and an account with the new number belongs to somebody else.
 */
export async function currentSignInPhone(role: UserRole, phone: string, signal?: AbortSignal): Promise<string> {
  const move = await readPhoneMove(role);
  if (move?.from !== phone) return phone;
  const hasAccount = async (number: string) => (await authService.checkPhone(number, role, signal, 'login')).exists;
  return !(await hasAccount(phone)) && (await hasAccount(move.to)) ? move.to : phone;
}
