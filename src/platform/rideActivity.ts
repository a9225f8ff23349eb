import * as Notifications from 'expo-notifications';
import { RIDE_ACTIVITY_ID } from './rideActivityId';

export interface RideActivitySnapshot {
  rideId?: string; // Either `rideId` or `activityId` is set.
  activityId?: string;
  role: 'rider' | 'driver';
  status: string;
  progress: number;
  progressMax: number;
  vehicleKind: 'car' | 'bike';
  movementProgress?: number;
  remainingDistanceKm?: number;
  showsMovement?: true;
  title: string;
  subtitle: string;
  detail: string;
}

export interface RideActivity {
  /** Shows the ride or updates its texts. Returns `false` without the permission for notifications. */
  sync(snapshot: RideActivitySnapshot): Promise<boolean>;
  end(activityId?: string): Promise<boolean>;
}

/** The texts that are shown now. Unchanged texts are not posted again. */
let shownTexts: string | null = null;

/** The notification that stays for as long as the ride lasts. */
export const rideActivity: RideActivity = {
  async sync({ title, subtitle, detail }) {
    if (!(await allowed())) return false;
    const body = [subtitle, detail].filter(Boolean).join('\n');
    const texts = JSON.stringify([title, body]);
    if (texts === shownTexts) return true;
    await Notifications.scheduleNotificationAsync({
      identifier: RIDE_ACTIVITY_ID,
      content: { title, body, sound: false, sticky: true, autoDismiss: false },
      trigger: { channelId: 'ride-progress' },
    });
    shownTexts = texts;
    return true;
  },

  async end() {
    if (!(await allowed())) return false;
    shownTexts = null;
    await Notifications.dismissNotificationAsync(RIDE_ACTIVITY_ID);
    return true;
  },
};

async function allowed() {
  return (await Notifications.getPermissionsAsync()).granted;
}
