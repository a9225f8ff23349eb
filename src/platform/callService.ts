import { requireOptionalNativeModule } from 'expo';
import { AppRegistry } from 'react-native';
import { appState } from './appState';

const TASK = 'RunningCall'; // Started by `modules/call-service`. Its service runs until this task ends.

let isRunning = false;
let isRegistered = false;
const endings: (() => void)[] = [];

/**
 * Keeps the microphone and the app's timers running during a call while another app is in front. Android allows the
 * start only while our app is in front and may use the microphone. So call this again when that may have changed.
 */
export function startCallService(): void {
  if (appState() !== 'active') return;
  if (!isRegistered) AppRegistry.registerHeadlessTask(TASK, () => untilCallEnds);
  isRegistered = true;
  isRunning = true;
  requireOptionalNativeModule<{ start(): void }>('CallService')?.start();
}

export function stopCallService(): void {
  isRunning = false;
  for (const end of endings.splice(0)) end();
}

const untilCallEnds = () =>
  new Promise<void>((resolve) => {
    if (isRunning) endings.push(resolve);
    else resolve();
  });
