import { type CameraDraft, forgetCameraDraft, keepCameraDraft } from '@/core/screen/cameraDraft';
import { showAlert } from '@/platform/alert';
import { appInfo } from '@/platform/appInfo';
import { type Photo, photoTakenBefore, pickPhoto, takePhoto } from '@/platform/camera';
import { afterInteractions } from '@/platform/interactions';
import { resolveWithin } from '@/platform/resolveWithin';
import { ensureCameraPermission, isStillWanted, type PhotoCaptureOptions } from './cameraPermission';
import { normalizeKycAsset } from './kycImage';

export type { PhotoCaptureOptions } from './cameraPermission';
export type PickedPhoto = Photo;

type PreparePhoto = (photo: Photo) => Promise<Photo>;

interface PhotoSource {
  open(): Promise<Photo | null>;
  /** Shown if the camera or the library does not open. */
  closed: { title: string; message: string };
  /** Shown if the file is not a picture, or is a broken one. */
  unreadable: string;
}

const ANDROID_10 = 29; // before this version, the camera also needs the permission to write files

const CAMERA: PhotoSource = {
  open: takePhoto,
  get closed() {
    const needed = (appInfo.apiLevel ?? ANDROID_10) < ANDROID_10 ? 'quyền Camera và Bộ nhớ' : 'quyền Camera';
    return { title: 'Không mở được camera', message: `Hãy kiểm tra ${needed} rồi thử chụp lại.` };
  },
  unreadable: 'Không đọc được ảnh vừa chụp. Vui lòng chụp lại.',
};
const LIBRARY: PhotoSource = {
  open: pickPhoto,
  closed: { title: 'Không mở được thư viện ảnh', message: 'Hãy kiểm tra quyền truy cập ảnh rồi thử lại.' },
  unreadable: 'Không đọc được ảnh này. Vui lòng chọn ảnh khác.',
};

// Each launcher returns null if the user has cancelled or left the screen, or if there is no photo to use. In the last
// case an alert says why.

/** A photo straight from the camera. Documents are always taken this way. */
export const launchKycCamera = (options: PhotoCaptureOptions = {}): Promise<PickedPhoto | null> =>
  launchCamera(preparationFor(options), options);

/** The same, made ready for its use by `prepare`. */
export async function launchCamera(prepare: PreparePhoto, options: PhotoCaptureOptions): Promise<PickedPhoto | null> {
  if (!(await ensureCameraPermission(options))) return null;
  return getPhoto(CAMERA, prepare, options);
}

/**
 * The photo that was being taken when the phone closed the app. Its draft is not kept again, because the photo may be
 * the reason why the app was closed.
 */
export const interruptedKycPhoto = (options: PhotoCaptureOptions = {}): Promise<PickedPhoto | null> =>
  interruptedPhoto(preparationFor(options), options);

/** The same, made ready for its use by `prepare`. */
export function interruptedPhoto(prepare: PreparePhoto, options: PhotoCaptureOptions): Promise<PickedPhoto | null> {
  const source = { ...CAMERA, open: () => photoTakenBefore().catch(() => null) };
  return getPhoto(source, prepare, { ...options, draft: undefined });
}

/** A picture from the library to send in a conversation, unchanged. */
export function launchChatImageLibrary(options: PhotoCaptureOptions = {}): Promise<PickedPhoto | null> {
  return getPhoto(LIBRARY, asTaken, options);
}

/** A picture from the library that proves that a phone number belongs to the account. */
export function launchPhoneSubscriberProofLibrary(options: PhotoCaptureOptions = {}): Promise<PickedPhoto | null> {
  return getPhoto(LIBRARY, normalizeKycAsset, options);
}

const asTaken = async (photo: Photo) => photo;
const preparationFor = ({ purpose }: PhotoCaptureOptions) => (purpose === 'chat' ? asTaken : normalizeKycAsset);

async function getPhoto(
  source: PhotoSource,
  prepare: PreparePhoto,
  options: PhotoCaptureOptions,
): Promise<PickedPhoto | null> {
  const stillWanted = () => isStillWanted(options);
  if (!stillWanted()) return null;
  await screenSettled(); // without this, a dialog that is just closing would close the picker, too
  if (!stillWanted()) return null;
  let failure = source.closed;
  const { draft } = options;
  try {
    await keepOnly(draft);
    const taken = stillWanted() ? await source.open() : null;
    if (!taken || !stillWanted()) return null;
    failure = { title: 'Không đọc được ảnh', message: source.unreadable };
    const photo = await prepare(taken);
    return stillWanted() ? photo : null;
  } catch {
    if (stillWanted()) showAlert(failure.title, failure.message);
    return null;
  } finally {
    if (draft) void keepOnly(undefined);
  }
}

const DRAFT_LIMIT_MS = 1_000;

/**
 * Keeps this draft only, or none. Called before the camera or the library opens, and without a draft once the photo is
 * there, so that a later photo is never added to an earlier draft. Never fails: the camera also opens without a draft.
 */
export async function keepOnly(draft?: CameraDraft): Promise<void> {
  if (draft) await resolveWithin(keepCameraDraft(draft), DRAFT_LIMIT_MS, undefined);
  else forgetCameraDraft().catch(() => {}); // in the background
}

const screenSettled = () => new Promise<void>((resolve) => afterInteractions(resolve));
