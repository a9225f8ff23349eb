import * as ImagePicker from 'expo-image-picker';
import { type Photo, pickedPhoto } from './pickedPhoto';
import { testSetting } from './testDevice';
import { readTestPermission, requestTestPermission } from './testPermission';

export const cameraPermission = () => readTestPermission('cameraPermission');
export const requestCameraPermission = () => requestTestPermission('cameraPermission');

/** Opens a file input, which some browsers never report as closed: callers hold no lock meanwhile. */
export async function pickPhoto(): Promise<Photo | null> {
  return pickedPhoto(await ImagePicker.launchImageLibraryAsync({ mediaTypes: ['images'] }));
}

export async function takePhoto(): Promise<Photo | null> {
  return pickedPhoto(await ImagePicker.launchCameraAsync({ mediaTypes: ['images'] }));
}

/** A page that has gone gets no photo, unless a test gives it one. */
export const photoTakenBefore = async (): Promise<Photo | null> => testSetting('photoTakenBefore') ?? null;
