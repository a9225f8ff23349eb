import { appInfo } from './appInfo';
import type { AppStateName } from './appState';
import type { GeofenceRegion } from './backgroundTasks';
import type { FaceAngles } from './faceCamera';
import type { VoiceRoomEvent } from './liveRoom';
import type { CameraMove, CameraView, LngLat, MapTouch } from './map';
import type { DeviceNotification, NewNotification, NotificationResponse } from './notifications';
import type { Photo } from './pickedPhoto';
import type { RideActivitySnapshot } from './rideActivity';
import type { AudioMode } from './sound';
import type { TestPosition } from './testPosition';
import type { PermissionAnswer, Unsubscribe } from './types';

/** What tests can set at any time, even before the app uses it. If unset, the browser's own value counts. */
export interface DeviceSettings {
  appState: AppStateName;
  online: boolean;
  cameraPermission: PermissionAnswer['status'];
  microphonePermission: PermissionAnswer['status'];
  locationPermission: PermissionAnswer['status'];
  /** Unit tests only: the user has allowed only the approximate position. */
  approximateLocation: boolean;
  backgroundLocationPermission: PermissionAnswer['status'];
  notificationPermission: PermissionAnswer['status'];
  /** The user's answer when an `undetermined` permission is requested. If unset: `granted`. */
  promptAnswer: 'granted' | 'denied';
  locationServices: boolean;
  /** The phone's position. Running watches report each change. */
  position: TestPosition | 'fail' | 'hang';
  /** The tap on a notification that started the app. */
  launchResponse: NotificationResponse;
  /**
   * Whether there is a face detector; tests send its faces with the event `faces`. If unset, the detector fails at
   * once, because browsers have none.
   */
  faceDetector: boolean;
  frontCamera: boolean;
  storageReads: 'fail' | 'hang';
  storageWrites: 'fail' | 'hang';
  secureStorageReads: 'fail' | 'hang';
  secureStorageWrites: 'fail' | 'hang';
  /** The size of every picture file in unit tests; `fail` if no file is a picture. */
  pictureSize: { width: number; height: number } | 'fail';
  fileWrites: 'fail' | 'hang';
  /** Replaces the network for downloads into files. */
  download: (url: string, options: { headers?: Record<string, string> }) => Promise<Response>;
  camera: 'fail' | 'hang';
  geofences: 'fail' | 'hang';
  /** Unit tests only: an older phone on which another app has a call. */
  callOfOtherApp: boolean;
  /** The photo that the camera or the picker returns in unit tests; `null` if the user cancels. */
  photo: Photo | null;
  /** The photo that was taken while the phone had ended the app behind the camera. */
  photoTakenBefore: Photo;
  /**
   * Unit tests only: addresses that no app opens, the one that started the app, and the one that web sign-in returns.
   */
  unopenable: RegExp;
  initialUrl: string;
  webSignInAnswer: string;
}

/** What tests can send. The parameter is the value that it carries, the result is what each listener returns. */
export interface DeviceEvents {
  hardwareBack: (value?: undefined) => boolean;
  url: (url: string) => void;
  /** Unit tests only: the system, a limit or the user ends the running recording. */
  recordingEnded: (value?: undefined) => void;
  /** Runs a background task with some positions: `{ name: 'kivra-ride-travel-v1', data: { locations: […] } }`. */
  task: (event: {
    name: string;
    data: unknown;
    error?: { code: string; message: string };
  }) => Promise<void> | undefined;
  /** A notification arrives. Returns whether it is shown. */
  notification: (notification: DeviceNotification) => boolean;
  /** A tap on a shown notification, or on one of its buttons. */
  notificationTap: (tap: { id: string; action?: string }) => void;
  shownNotifications: (value?: undefined) => DeviceNotification[];
  /** One analysed frame of the face camera. */
  faces: (faces: FaceAngles[]) => void;
  faceDetectorFailed: (value?: undefined) => void;
  callRoom: (event: VoiceRoomEvent) => void;
  /** Unit tests only, where no map is drawn. */
  mapMoved: (move: { view: CameraView; byUser: boolean }) => void;
  mapPressed: (value?: undefined) => void;
  mapTouched: (touch: MapTouch) => void;
}

/** What the apps have done with the device, oldest first. */
export interface DeviceRecords {
  openedUrls: string;
  spokenTexts: string;
  sharedTexts: string;
  sharedFiles: string;
  vibrations: number;
  playedSounds: number;
  audioModes: AudioMode;
  postedNotifications: NewNotification;
  rideActivity: RideActivitySnapshot | 'ended';
  callService: 'started' | 'stopped';
  callAudio: 'started' | 'stopped' | 'loudspeaker' | 'earpiece';
  /** Unit tests only: what the screen reader was asked to say. */
  announcedTexts: string;
  /** Unit tests only. */
  geofences: GeofenceRegion;
  /** The title of the notification, recorded at each start. */
  backgroundUpdates: string;
  cameraMoves: CameraMove;
  markerMoves: LngLat;
}

type Listener = (value: never) => unknown;

const settings: Partial<DeviceSettings> = {};
const records: { [K in keyof DeviceRecords]?: DeviceRecords[K][] } = {};
const listeners = new Map<string, Set<Listener>>();

/**
 * Lets tests control the device. Journeys in a browser use `window.testDevice`, unit tests import it.
 * `testDevice.set('online', false)`, `testDevice.send('url', 'kivra://…')`, `testDevice.records('openedUrls')`.
 */
export const testDevice = {
  /** `undefined` restores the browser's own value. */
  set<K extends keyof DeviceSettings>(name: K, value: DeviceSettings[K] | undefined): void {
    settings[name] = value;
    call(`set ${name}`, value);
  },

  /** Returns what the listeners returned, newest listener first. Empty if there is no listener. */
  send<K extends keyof DeviceEvents>(name: K, ...value: Parameters<DeviceEvents[K]>): ReturnType<DeviceEvents[K]>[] {
    return call(name, value[0]) as ReturnType<DeviceEvents[K]>[];
  },

  records<K extends keyof DeviceRecords>(name: K): DeviceRecords[K][] {
    return records[name] ?? [];
  },

  /** To be called between two unit tests: deletes all settings, records and stored data. */
  reset(): void {
    for (const name of Object.keys(settings)) testDevice.set(name as keyof DeviceSettings, undefined);
    for (const name of Object.keys(records)) delete records[name as keyof DeviceRecords];
    call('reset', undefined);
  },
};

declare global {
  interface Window {
    testDevice: typeof testDevice;
    /** Settings that a journey writes into the page before the app starts. */
    __testDevice?: Partial<DeviceSettings>;
  }
}

if (typeof window !== 'undefined' && appInfo.settings.environment === 'local') {
  Object.assign(settings, window.__testDevice);
  window.testDevice = testDevice;
}

// The functions below are for the twins and fakes.

export function testSetting<K extends keyof DeviceSettings>(name: K): DeviceSettings[K] | undefined {
  return settings[name];
}

export function onTestSetting<K extends keyof DeviceSettings>(
  name: K,
  listener: (value: DeviceSettings[K] | undefined) => void,
): Unsubscribe {
  return listen(`set ${name}`, listener);
}

export function onTestEvent<K extends keyof DeviceEvents>(name: K, listener: DeviceEvents[K]): Unsubscribe {
  return listen(name, listener as Listener);
}

/** For fakes that keep data in memory. */
export function onTestReset(listener: () => void): Unsubscribe {
  return listen('reset', listener);
}

export function record<K extends keyof DeviceRecords>(name: K, entry: DeviceRecords[K]): void {
  const list: DeviceRecords[K][] = records[name] ?? [];
  list.push(entry);
  Object.assign(records, { [name]: list });
}

/** Fails or never ends if a test has asked for it. */
export async function failOrHang(wish: 'fail' | 'hang' | undefined): Promise<void> {
  if (wish === 'fail') throw new Error('The device refused, as the test asked.');
  if (wish === 'hang') await new Promise(() => undefined);
}

function listen(name: string, listener: Listener): Unsubscribe {
  const own: Listener = (value) => listener(value); // A new function, because the same listener may be added twice.
  const all = listeners.get(name) ?? new Set();
  listeners.set(name, all.add(own));
  return () => void all.delete(own);
}

function call(name: string, value: unknown): unknown[] {
  return [...(listeners.get(name) ?? [])].reverse().map((listener) => listener(value as never));
}
