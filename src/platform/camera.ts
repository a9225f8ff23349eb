import * as ImagePicker from 'expo-image-picker';
import { permissionAnswer } from './permissionAnswer';
import type { PermissionAnswer } from './types';

export interface Photo {
  uri: string;
  width: number;
  height: number;
  mimeType?: string;
  fileName?: string | null;
}

const onePicture: ImagePicker.ImagePickerOptions = { mediaTypes: ['images'], quality: 1 };

export async function cameraPermission(): Promise<PermissionAnswer> {
  return permissionAnswer(await ImagePicker.getCameraPermissionsAsync());
}

export async function requestCameraPermission(): Promise<PermissionAnswer> {
  return permissionAnswer(await ImagePicker.requestCameraPermissionsAsync());
}

/** `null`: cancelled. The app is in the background meanwhile. */
export async function takePhoto(): Promise<Photo | null> {
  return photoOf(await ImagePicker.launchCameraAsync(onePicture));
}

/** `null`: cancelled. Needs no permission. */
export async function pickPhoto(): Promise<Photo | null> {
  return photoOf(await ImagePicker.launchImageLibraryAsync(onePicture));
}

function photoOf(result: ImagePicker.ImagePickerResult): Photo | null {
  const asset = result.assets?.[0];
  if (!asset) return null;
  const { uri, width, height, mimeType, fileName } = asset;
  return { uri, width, height, mimeType, fileName };
}
