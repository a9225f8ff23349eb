import { randomUUID } from '@/platform/crypto';
import { secureStorage } from '@/platform/secureStorage';
import { UUID_RE } from '../text/fieldPatterns';

const DEVICE_KEY = 'zuvo.driver.login.device';

let lookup: Promise<string> | undefined;
let candidate: string | undefined; // survives a failed write: two attempts never store two ids

/** The lasting id of the driver app on this phone, which the server may accept in place of a one-time code. */
export function driverLoginDevice(): Promise<string> {
  lookup ??= findDevice().catch(() => {
    lookup = undefined; // the next call tries again
    throw new Error('Chưa đọc hoặc lưu được thông tin thiết bị. Vui lòng thử lại.');
  });
  return lookup;
}

async function findDevice(): Promise<string> {
  const stored = await secureStorage.get(DEVICE_KEY);
  if (stored && UUID_RE.test(stored)) return stored; // the server refuses every sign-in with another form

  candidate ??= randomUUID();
  await secureStorage.set(DEVICE_KEY, candidate);
  return candidate;
}
