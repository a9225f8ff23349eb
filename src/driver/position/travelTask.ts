import { defineTask, isTaskDefined } from '@/platform/backgroundTasks';
import { RIDE_TRAVEL_TASK } from './travelUpdates';

// The entry imports this file, because the phone may start the app without a screen, only to hand over positions.
if (!isTaskDefined(RIDE_TRAVEL_TASK)) {
  defineTask(RIDE_TRAVEL_TASK, async (event) => (await import('./travelBatch')).takeTravelBatch(event));
}
