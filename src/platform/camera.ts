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

/** `null` if the user cancels. The app is in the background while the camera is open. */
export async function takePhoto(): Promise<Photo | null> {
  hasOpenedCamera = true;
  // If the phone ends the app behind the camera, the new photo must be the only one: see `photoTakenBefore`.
  await deleteTakenPhotos().catch(() => undefined);
  return pickedPhoto(await ImagePicker.launchCameraAsync(onePicture));
}

/**
 * The photo that was taken while the phone had ended the app behind the camera. The package returns it only if the
 * phone ended the screen, but not the whole app. Otherwise it is found by the file that the camera wrote.
 */
export async function photoTakenBefore(): Promise<Photo | null> {
  const result = await ImagePicker.getPendingResultAsync();
  if (result && 'assets' in result) return pickedPhoto(result);
  const uri = hasOpenedCamera ? null : await onlyTakenPhoto();
  return uri ? { uri, ...(await pictureSize(uri)) } : null;
}

/** `null` if the user cancels. Needs no permission. */
export async function pickPhoto(): Promise<Photo | null> {
  return pickedPhoto(await ImagePicker.launchImageLibraryAsync(onePicture));
}
