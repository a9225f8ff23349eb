import { appState } from './appState.fake';
import { startCallService as start } from './callService.web';

export { stopCallService } from './callService.web';

/** As on a phone, which refuses it to an app behind another one. */
export function startCallService(): void {
  if (appState() === 'active') start();
}
