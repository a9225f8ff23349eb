import * as ImagePicker from 'expo-image-picker';
import { permissionAnswer } from './permissionAnswer';
import { type Photo, pickedPhoto } from './pickedPhoto';
import type { PermissionAnswer } from './types';

export type { Photo };

const onePicture: ImagePicker.ImagePickerOptions = { mediaTypes: ['images'], quality: 1 };

export async function cameraPermission(): Promise<PermissionAnswer> {
  return permissionAnswer(await ImagePicker.getCameraPermissionsAsync());
}

export async function requestCameraPermission(): Promise<PermissionAnswer> {
  return permissionAnswer(await ImagePicker.requestCameraPermissionsAsync());
}

/** `null`: cancelled. The app is in the background meanwhile. */
export async function takePhoto(): Promise<Photo | null> {
  return pickedPhoto(await ImagePicker.launchCameraAsync(onePicture));
}

/** A photo that was taken while the phone had ended the app behind the camera. It is given out once. */
export async function photoTakenBefore(): Promise<Photo | null> {
  const result = await ImagePicker.getPendingResultAsync();
  return result && 'assets' in result ? pickedPhoto(result) : null;
}

/** `null`: cancelled. Needs no permission. */
export async function pickPhoto(): Promise<Photo | null> {
  return pickedPhoto(await ImagePicker.launchImageLibraryAsync(onePicture));
}
