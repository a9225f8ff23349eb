import { cacheFolder, deleteFile } from './files';
import { permissionAnswer } from './permissionAnswer';
import { createRecorder, type Recorder } from './recorder';
import type { PermissionAnswer } from './types';

export type { Recorder, Recording } from './recorder';

const LONGEST_RECORDING_SECONDS = 4 * 60 * 60;

const speechInMpeg4 = {
  extension: '.m4a',
  sampleRate: 22_050,
  numberOfChannels: 1,
  bitRate: 32_000,
  outputFormat: 'mpeg4',
  audioEncoder: 'aac',
  maxFileSize: 100 * 1024 * 1024,
} as const;

// The package throws on import if its native part is missing, so it is loaded on first use.
const loadAudio = () => import('expo-audio');

export async function microphonePermission(): Promise<PermissionAnswer> {
  const { getRecordingPermissionsAsync } = await loadAudio();
  return permissionAnswer(await getRecordingPermissionsAsync());
}

export async function requestMicrophonePermission(): Promise<PermissionAnswer> {
  const { requestRecordingPermissionsAsync } = await loadAudio();
  return permissionAnswer(await requestRecordingPermissionsAsync());
}

/** The phone must be in its recording mode already. The file is written to the cache, and the caller must move it. */
export async function prepareRecorder(): Promise<Recorder> {
  const { AudioModule } = await loadAudio();
  const phone = new AudioModule.AudioRecorder(speechInMpeg4);
  try {
    await phone.prepareToRecordAsync();
  } catch (error) {
    phone.release();
    throw error;
  }

  const { recorder, ended } = createRecorder({
    start() {
      // The app's timers stop in the background, so the recorder itself enforces the limit.
      phone.record({ forDuration: LONGEST_RECORDING_SECONDS });
      if (!phone.isRecording) throw new Error('The recording did not start.');
    },
    async stop() {
      await phone.stop();
      const file = phone.uri || null;
      phone.release();
      return file;
    },
    lengthMs: () => phone.currentTime * 1_000,
  });
  phone.addListener('recordingStatusUpdate', ({ isFinished }) => {
    if (isFinished) ended();
  });
  return recorder;
}

/**
 * Deletes recordings that were cut off by the end of the app: they cannot be played. Do not call it during a recording.
 */
export const deleteUnfinishedRecordings = (): Promise<void> => deleteFile(`${cacheFolder}Audio/`);
