import * as ImagePicker from 'expo-image-picker';
import { permissionAnswer } from './permissionAnswer';
import { deleteTakenPhotos, onlyTakenPhoto } from './photoFiles';
import { type Photo, pickedPhoto } from './pickedPhoto';
import { pictureSize } from './pictures';
import type { PermissionAnswer } from './types';

export type { Photo };

const onePicture: ImagePicker.ImagePickerOptions = { mediaTypes: ['images'], quality: 1 };

export async function cameraPermission(): Promise<PermissionAnswer> {
  return permissionAnswer(await ImagePicker.getCameraPermissionsAsync());
}

export async function requestCameraPermission(): Promise<PermissionAnswer> {
  return permissionAnswer(await ImagePicker.requestCameraPermissionsAsync());
}

let hasOpenedCamera = false;

/** `null`: cancelled. The app is in the background meanwhile. */
export async function takePhoto(): Promise<Photo | null> {
  hasOpenedCamera = true;
  await deleteTakenPhotos().catch(() => undefined); // if the phone ends the app now, this photo is the only one
  return pickedPhoto(await ImagePicker.launchCameraAsync(onePicture));
}

/**
 * A photo that was taken while the phone had ended the app behind the camera. The package knows of it only where no more than
 * the screen was ended; but the camera has written its file.
 */
export async function photoTakenBefore(): Promise<Photo | null> {
  const result = await ImagePicker.getPendingResultAsync();
  if (result && 'assets' in result) return pickedPhoto(result);
  const uri = hasOpenedCamera ? null : await onlyTakenPhoto();
  return uri ? { uri, ...(await pictureSize(uri)) } : null;
}

/** `null`: cancelled. Needs no permission. */
export async function pickPhoto(): Promise<Photo | null> {
  return pickedPhoto(await ImagePicker.launchImageLibraryAsync(onePicture));
}
