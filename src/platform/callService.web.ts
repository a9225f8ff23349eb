import { record } from './testDevice';

/** In browsers, calls go on behind other tabs without a service. */
export function startCallService(): void {
  record('callService', 'started');
}

export function stopCallService(): void {
  record('callService', 'stopped');
}
