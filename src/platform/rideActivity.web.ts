import type { RideActivity } from './rideActivity';
import { record } from './testDevice';
import { readTestPermission } from './testPermission';

/** Only records the calls, for tests. Like a phone, returns `false` without the permission for notifications. */
export const rideActivity: RideActivity = {
  async sync(snapshot) {
    record('rideActivity', snapshot);
    return (await readTestPermission('notificationPermission')).granted;
  },
  async end() {
    record('rideActivity', 'ended');
    return (await readTestPermission('notificationPermission')).granted;
  },
};
