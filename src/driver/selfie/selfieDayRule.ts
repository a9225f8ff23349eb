import { serverDate } from '@/core/api/serverClock';
import { vietnamDateKey } from '@/core/text/vietnamDay';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { getLastSelfieDriverId, readDriverSignedOutMark } from './selfieMarks';

const OFFLINE_LIMIT_MS = 3_600_000;

/** Whether this phone asks for a selfie: after another driver, and after a sign-in or sign-out. */
export function requiresLocalSessionVerification(phone: {
  driverId: string;
  lastDriverId: string | null;
  signedOutAt: string | null;
}): boolean {
  return phone.lastDriverId !== phone.driverId || Boolean(phone.signedOutAt?.trim());
}

export const isVerificationSelfieFreshToday = (at: Date | null | undefined, now = serverDate()): boolean =>
  Boolean(at) && vietnamDateKey(at as Date) === vietnamDateKey(now);

/** Whether the server's record asks for a selfie: one lasts for the day, but not beyond an hour offline. */
export function needsDriverLivenessVerification(record: {
  verifiedAt: Date | null;
  lastOfflineAt?: Date | null;
  now?: Date;
}): boolean {
  const { verifiedAt, lastOfflineAt, now = serverDate() } = record;
  if (!verifiedAt || !isVerificationSelfieFreshToday(verifiedAt, now)) return true;
  if (!lastOfflineAt) return false;
  return Number(now) - Number(lastOfflineAt) >= OFFLINE_LIMIT_MS && verifiedAt <= lastOfflineAt;
}

/** Whether the driver has to take a selfie before they work. */
export async function needsDriverVerificationSelfie(
  driver: { driverId: string } & Pick<DriverProfile, 'verificationSelfieAt' | 'lastOfflineAt'>,
): Promise<boolean> {
  const { driverId, verificationSelfieAt, lastOfflineAt } = driver;
  const [lastDriverId, signedOutAt] = await Promise.all([getLastSelfieDriverId(), readDriverSignedOutMark()]);
  if (requiresLocalSessionVerification({ driverId, lastDriverId, signedOutAt })) return true;

  const verifiedAt = new Date(verificationSelfieAt ?? Number.NaN);
  if (Number.isNaN(Number(verifiedAt))) return true;
  return needsDriverLivenessVerification({ verifiedAt, lastOfflineAt: lastOfflineAt ? new Date(lastOfflineAt) : null });
}
