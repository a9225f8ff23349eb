import * as ImagePicker from 'expo-image-picker';
import { type Photo, pickedPhoto } from './pickedPhoto';
import { testSetting } from './testDevice';
import { readTestPermission, requestTestPermission } from './testPermission';

export const cameraPermission = () => readTestPermission('cameraPermission');
export const requestCameraPermission = () => requestTestPermission('cameraPermission');

/**
 * Opens a file input. Some browsers never report that it was closed, so callers must not hold a lock while they wait.
 */
export async function pickPhoto(): Promise<Photo | null> {
  return pickedPhoto(await ImagePicker.launchImageLibraryAsync({ mediaTypes: ['images'] }));
}

export async function takePhoto(): Promise<Photo | null> {
  return pickedPhoto(await ImagePicker.launchCameraAsync({ mediaTypes: ['images'] }));
}

/** A reload loses the photo, so only tests have one. */
export const photoTakenBefore = async (): Promise<Photo | null> => testSetting('photoTakenBefore') ?? null;
