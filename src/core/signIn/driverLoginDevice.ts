import { randomUUID } from '@/platform/crypto';
import { secureStorage } from '@/platform/secureStorage';
import { UUID_RE } from '../text/fieldPatterns';

const DEVICE_KEY = 'zuvo.driver.login.device';

let lookup: Promise<string> | undefined;
let candidate: string | undefined; // kept after a failed write, so that the next attempt stores the same id

/** The permanent id of the driver app on this phone. The server may accept it in place of a one-time code. */
export function driverLoginDevice(): Promise<string> {
  lookup ??= findDevice().catch(() => {
    lookup = undefined; // the next call tries again
    throw new Error('Chưa đọc hoặc lưu được thông tin thiết bị. Vui lòng thử lại.');
  });
  return lookup;
}

async function findDevice(): Promise<string> {
  const stored = await secureStorage.get(DEVICE_KEY);
  if (stored && UUID_RE.test(stored)) return stored; // the server refuses a sign-in with any other form

  candidate ??= randomUUID();
  await secureStorage.set(DEVICE_KEY, candidate);
  return candidate;
}
