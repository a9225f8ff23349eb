import { defineTask, isTaskDefined } from '@/platform/backgroundTasks';
import { RIDE_PROXIMITY_TASK } from './proximityRegion';

// The entry imports this file, because the phone may start the app without a screen, only to say that the driver is near.
if (!isTaskDefined(RIDE_PROXIMITY_TASK)) {
  defineTask(RIDE_PROXIMITY_TASK, async (event) => (await import('./proximityReminder')).takeProximityEvent(event));
}
