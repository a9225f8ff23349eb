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
  /** What to say when it does not open. */
  closed: { title: string; message: string };
  /** What to say of a file that is no picture, or a broken one. */
  unreadable: string;
}

const ANDROID_10 = 29; // before it, the camera also needs leave to write files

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

// Each launcher gives null when the user cancelled, the screen was left, or there is no photo to use; it says why.

/** A photo straight from the camera: documents always come this way. */
export const launchKycCamera = (options: PhotoCaptureOptions = {}): Promise<PickedPhoto | null> =>
  launchCamera(preparationFor(options), options);

/** The same, made ready for its use by `prepare`. */
export async function launchCamera(prepare: PreparePhoto, options: PhotoCaptureOptions): Promise<PickedPhoto | null> {
  if (!(await ensureCameraPermission(options))) return null;
  return getPhoto(CAMERA, prepare, options);
}

/** The photo behind whose camera the phone has ended the app. Its draft is not kept again: the photo may be why. */
export const interruptedKycPhoto = (options: PhotoCaptureOptions = {}): Promise<PickedPhoto | null> =>
  interruptedPhoto(preparationFor(options), options);

/** The same, made ready for its use by `prepare`. */
export function interruptedPhoto(prepare: PreparePhoto, options: PhotoCaptureOptions): Promise<PickedPhoto | null> {
  const source = { ...CAMERA, open: () => photoTakenBefore().catch(() => null) };
  return getPhoto(source, prepare, { ...options, draft: undefined });
}

/** A picture to send in a conversation, unchanged. */
export function launchChatImageLibrary(options: PhotoCaptureOptions = {}): Promise<PickedPhoto | null> {
  return getPhoto(LIBRARY, asTaken, options);
}

/** The proof that a phone number belongs to the account. */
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
  await screenSettled(); // a dialog that has just closed would otherwise close the picker with it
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
 * Before the camera or the library opens, and without a draft once the photo is there: one taken for something else belongs to
 * no earlier draft. Never fails: without a draft the camera opens as well.
 */
export async function keepOnly(draft?: CameraDraft): Promise<void> {
  if (draft) await resolveWithin(keepCameraDraft(draft), DRAFT_LIMIT_MS, undefined);
  else forgetCameraDraft().catch(() => {}); // nobody waits for it
}

const screenSettled = () => new Promise<void>((resolve) => afterInteractions(resolve));
