import { createRecorder, type Recorder } from './recorder';
import { onTestEvent, testSetting } from './testDevice';
import type { PermissionAnswer } from './types';

export async function microphonePermission(): Promise<PermissionAnswer> {
  const status = testSetting('microphonePermission') ?? 'granted';
  return { status, granted: status === 'granted', canAskAgain: status !== 'denied' };
}

export const requestMicrophonePermission = microphonePermission;

export async function prepareRecorder(): Promise<Recorder> {
  let startedAt = 0;
  const { recorder, ended } = createRecorder({
    start() {
      startedAt = performance.now();
    },
    stop: async () => 'memory:/cache/recording.m4a',
    lengthMs: () => performance.now() - startedAt,
  });
  onTestEvent('recordingEnded', ended);
  return recorder;
}
