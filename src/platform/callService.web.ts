import { record } from './testDevice';

/** A browser lets calls go on behind other tabs. */
export function startCallService(): void {
  record('callService', 'started');
}

export function stopCallService(): void {
  record('callService', 'stopped');
}
