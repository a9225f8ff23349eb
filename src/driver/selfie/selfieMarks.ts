import { storage } from '@/platform/storage';

/** Set when a driver's session begins or ends on this phone, and removed by the next selfie. */
const SESSION_CHANGED_KEY = 'driver_selfie_signed_out_at';
const LAST_DRIVER_KEY = 'driver_selfie_last_driver_id';

/** After this, the next driver who works on this phone takes a selfie first. */
export const markDriverSignedOut = (): Promise<void> => storage.set(SESSION_CHANGED_KEY, new Date().toISOString());
export const clearDriverSignedOutMark = (): Promise<void> => storage.remove(SESSION_CHANGED_KEY);

/** The driver who took the last selfie on this phone. */
export const getLastSelfieDriverId = (): Promise<string | null> => readText(LAST_DRIVER_KEY);
export const setLastSelfieDriverId = (driverId: string): Promise<void> => storage.set(LAST_DRIVER_KEY, driverId);

export const readDriverSignedOutMark = (): Promise<string | null> => readText(SESSION_CHANGED_KEY);

/** What cannot be read counts as missing. */
async function readText(key: string): Promise<string | null> {
  const text = await storage.get(key).catch(() => null);
  return text?.trim() || null;
}
