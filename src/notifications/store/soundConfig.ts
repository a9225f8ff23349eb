import { apiClient } from '@/core/api/apiClient';
import type { UserRole } from '@/core/config/appVariant';

/** Whether the operator lets notifications sound, by the role that they are addressed to. */
export interface SoundConfig {
  riderNotificationSoundEnabled: boolean;
  driverNotificationSoundEnabled: boolean;
}

const FRESH_MS = 60_000;

let config: SoundConfig = { riderNotificationSoundEnabled: true, driverNotificationSoundEnabled: true };
let freshUntil = 0; // on the clock of `performance.now()`, which nobody puts right
let reading: Promise<void> | null = null;

export async function isNotificationSoundAllowed(role: UserRole): Promise<boolean> {
  if (performance.now() >= freshUntil) {
    reading ??= readConfig().finally(() => {
      reading = null;
    });
    await reading;
  }
  return role === 'driver' ? config.driverNotificationSoundEnabled : config.riderNotificationSoundEnabled;
}

/** A failed read leaves what was known. */
async function readConfig(): Promise<void> {
  try {
    const { data } = await apiClient.get<Partial<SoundConfig> | null>('/platform/sound-config');
    config = {
      riderNotificationSoundEnabled: data?.riderNotificationSoundEnabled !== false,
      driverNotificationSoundEnabled: data?.driverNotificationSoundEnabled !== false,
    };
    freshUntil = performance.now() + FRESH_MS;
  } catch {
    // The next notification asks again.
  }
}
