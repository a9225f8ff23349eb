/*
 * Answers camera calls from the test settings, with a large default photo. Picking and taking a
 * photo are the same here.
 */
import type { Photo } from './pickedPhoto';
import { failOrHang, testSetting } from './testDevice';
import { readTestPermission, requestTestPermission } from './testPermission';

export const cameraPermission = () => readTestPermission('cameraPermission');
export const requestCameraPermission = () => requestTestPermission('cameraPermission');

export async function pickPhoto(): Promise<Photo | null> {
  await failOrHang(testSetting('camera'));
  const photo = testSetting('photo');
  // Only a missing setting gives the default photo; null is passed on as no photo.
  return photo === undefined ? { uri: 'memory:/cache/photo.jpg', width: 4_000, height: 3_000 } : photo;
}

export const takePhoto = pickPhoto;

export const photoTakenBefore = async (): Promise<Photo | null> => testSetting('photoTakenBefore') ?? null;
