import type { Photo } from './pickedPhoto';
import { testSetting } from './testDevice';
import type { PermissionAnswer } from './types';

export async function cameraPermission(): Promise<PermissionAnswer> {
  const status = testSetting('cameraPermission') ?? 'granted';
  return { status, granted: status === 'granted', canAskAgain: status !== 'denied' };
}

export const requestCameraPermission = cameraPermission;

export async function pickPhoto(): Promise<Photo | null> {
  const photo = testSetting('photo');
  return photo === undefined ? { uri: 'memory:/cache/photo.jpg', width: 4_000, height: 3_000 } : photo;
}

export const takePhoto = pickPhoto;
