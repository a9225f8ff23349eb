import { apiClient } from '@/core/api/apiClient';
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';

/** Whether the operator lets new notifications make a sound, for each role. */
export interface SoundConfig {
  riderNotificationSoundEnabled: boolean;
  driverNotificationSoundEnabled: boolean;
}

const FRESH_MS = 60_000;

let config: SoundConfig = { riderNotificationSoundEnabled: true, driverNotificationSoundEnabled: true };
let freshUntil = 0; // by `steadyNow()`
let reading: Promise<void> | null = null;

export async function isNotificationSoundAllowed(role: UserRole): Promise<boolean> {
  if (steadyNow() >= freshUntil) {
    reading ??= readConfig().finally(() => {
      reading = null;
    });
    await reading;
  }
  return role === 'driver' ? config.driverNotificationSoundEnabled : config.riderNotificationSoundEnabled;
}

/** After a failure, the last known switches stay. */
async function readConfig(): Promise<void> {
  try {
    const { data } = await apiClient.get<Partial<SoundConfig> | null>('/platform/sound-config');
    config = {
      riderNotificationSoundEnabled: data?.riderNotificationSoundEnabled !== false,
      driverNotificationSoundEnabled: data?.driverNotificationSoundEnabled !== false,
    };
    freshUntil = steadyNow() + FRESH_MS;
  } catch {
    // The next notification asks again.
  }
}
