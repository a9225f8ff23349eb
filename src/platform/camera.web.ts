import * as ImagePicker from 'expo-image-picker';
import { type Photo, pickedPhoto } from './pickedPhoto';
import { testSetting } from './testDevice';
import type { PermissionAnswer } from './types';

export async function cameraPermission(): Promise<PermissionAnswer> {
  const status = testSetting('cameraPermission') ?? 'granted';
  return { status, granted: status === 'granted', canAskAgain: status !== 'denied' };
}

export const requestCameraPermission = cameraPermission;

/** Opens a file input, which some browsers never report as closed: callers hold no lock meanwhile. */
export async function pickPhoto(): Promise<Photo | null> {
  return pickedPhoto(await ImagePicker.launchImageLibraryAsync({ mediaTypes: ['images'] }));
}

export async function takePhoto(): Promise<Photo | null> {
  return pickedPhoto(await ImagePicker.launchCameraAsync({ mediaTypes: ['images'] }));
}
