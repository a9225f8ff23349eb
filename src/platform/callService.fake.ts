import { appState } from './appState.fake';
import { startCallService as start } from './callService.web';

export { stopCallService } from './callService.web';

/** Like a phone, which does not start the service while the app is in the background. */
export function startCallService(): void {
  if (appState() === 'active') start();
}
