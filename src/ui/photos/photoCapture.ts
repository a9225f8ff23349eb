import { showAlert } from '@/platform/alert';
import { type Photo, pickPhoto, takePhoto } from '@/platform/camera';
import { afterInteractions } from '@/platform/interactions';
import { ensureCameraPermission, isStillWanted, type PhotoCaptureOptions } from './cameraPermission';
import { normalizeKycAsset } from './kycImage';

export type { PhotoCaptureOptions } from './cameraPermission';
export type PickedPhoto = Photo;

const CAMERA_FAILURE = {
  title: 'Không mở được camera',
  message: 'Hãy kiểm tra quyền Camera rồi thử chụp lại.',
};
const LIBRARY_FAILURE = {
  title: 'Không mở được thư viện ảnh',
  message: 'Hãy kiểm tra quyền truy cập ảnh rồi thử lại.',
};

// Each launcher gives null when the user cancelled, the screen was left, or nothing could be opened.

/** A photo straight from the camera: documents always come this way. */
export async function launchKycCamera(options: PhotoCaptureOptions = {}): Promise<PickedPhoto | null> {
  if (!(await ensureCameraPermission(options))) return null;
  const prepare = options.purpose === 'chat' ? asTaken : normalizeKycAsset;
  return getPhoto(takePhoto, prepare, CAMERA_FAILURE, options);
}

/** A picture to send in a conversation, unchanged. */
export function launchChatImageLibrary(options: PhotoCaptureOptions = {}): Promise<PickedPhoto | null> {
  return getPhoto(pickPhoto, asTaken, LIBRARY_FAILURE, options);
}

/** The proof that a phone number belongs to the account. */
export function launchPhoneSubscriberProofLibrary(options: PhotoCaptureOptions = {}): Promise<PickedPhoto | null> {
  return getPhoto(pickPhoto, normalizeKycAsset, LIBRARY_FAILURE, options);
}

const asTaken = async (photo: Photo) => photo;

async function getPhoto(
  open: () => Promise<Photo | null>,
  prepare: (photo: Photo) => Promise<Photo>,
  failure: { title: string; message: string },
  options: PhotoCaptureOptions,
): Promise<PickedPhoto | null> {
  const stillWanted = () => isStillWanted(options);
  if (!stillWanted()) return null;
  await screenSettled(); // a dialog that has just closed would otherwise close the picker with it
  if (!stillWanted()) return null;
  try {
    const taken = await open();
    if (!taken || !stillWanted()) return null;
    const photo = await prepare(taken);
    return stillWanted() ? photo : null;
  } catch {
    if (stillWanted()) showAlert(failure.title, failure.message);
    return null;
  }
}

const screenSettled = () => new Promise<void>((resolve) => afterInteractions(resolve));
