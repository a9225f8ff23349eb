/*
 * Acts as a recorder without a microphone: stopping writes a short text to a fixed path, and the
 * length is the time since the start. The test event `recordingEnded` ends a recording from
 * outside.
 */
import { deleteFile, writeText } from './memoryFiles';
import { createRecorder, type Recorder } from './recorder';
import { onTestEvent } from './testDevice';
import { readTestPermission, requestTestPermission } from './testPermission';

/**
 * All recordings share this path, so a new one overwrites an earlier one that was not moved.
 */
const FILE = 'memory:/cache/recording.m4a';

export const microphonePermission = () => readTestPermission('microphonePermission');
export const requestMicrophonePermission = () => requestTestPermission('microphonePermission');

export async function prepareRecorder(): Promise<Recorder> {
  let startedAt = 0;
  const { recorder, ended } = createRecorder({
    start() {
      startedAt = performance.now();
    },
    async stop() {
      await writeText(FILE, 'sound');
      return FILE;
    },
    lengthMs: () => performance.now() - startedAt,
  });
  onTestEvent('recordingEnded', ended);
  return recorder;
}

export const deleteUnfinishedRecordings = (): Promise<void> => deleteFile(FILE);
