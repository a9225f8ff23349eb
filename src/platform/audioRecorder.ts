import type { PermissionAnswer, Unsubscribe } from './types';

export interface Recording {
  uri: string | null;
  durationMs: number;
}

export interface Recorder {
  start(): Promise<void>;
  stop(): Promise<Recording>;
  /** Every second, with the length so far. */
  onProgress(listener: (durationMs: number) => void): Unsubscribe;
  /** The system, a limit or the user has ended the recording; `stop` still gives the file. */
  onEnded(listener: () => void): Unsubscribe;
}

export function microphonePermission(): Promise<PermissionAnswer> {
  return Promise.reject(new Error('not ready'));
}

export function requestMicrophonePermission(): Promise<PermissionAnswer> {
  return Promise.reject(new Error('not ready'));
}

export function prepareRecorder(): Promise<Recorder> {
  return Promise.reject(new Error('not ready'));
}
