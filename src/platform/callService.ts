import { requireOptionalNativeModule } from 'expo';
import { AppRegistry } from 'react-native';
import { appState } from './appState';

const TASK = 'RunningCall'; // of `modules/call-service`, whose service lasts as long as this task

let isRunning = false;
let isRegistered = false;
const endings: (() => void)[] = [];

/**
 * Keeps a call's microphone and the app's timers going while another app is in front. Android allows the start only while
 * this one is, and with a microphone that may be used: call it again when that may have changed.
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
