import { createRecorder, type Recorder } from './recorder';
import { onTestEvent } from './testDevice';
import { readTestPermission, requestTestPermission } from './testPermission';

export const microphonePermission = () => readTestPermission('microphonePermission');
export const requestMicrophonePermission = () => requestTestPermission('microphonePermission');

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
