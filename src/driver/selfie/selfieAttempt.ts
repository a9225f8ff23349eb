import { requestWithDeadline } from '@/core/api/requestWithDeadline';
import { beginAccessStep } from '@/core/diagnostics/accessDiagnostics';
import type { FacePhoto } from '@/platform/faceCamera';
import { deleteFile } from '@/platform/files';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { driverService } from '@/rides/service/driverService';
import { readDriverRecord } from './readDriverRecord';
import { clearDriverSignedOutMark, setLastSelfieDriverId } from './selfieMarks';
import { prepareDriverSelfieUpload, simulatorSelfieUploadUri, withSelfieTimeout } from './selfieUpload';

/** What has succeeded, so that the next attempt does not repeat it. */
export interface SelfieProgress {
  driver: DriverProfile | null;
  confirmed: Awaited<ReturnType<typeof driverService.submitVerificationSelfie>> | null;
}

interface SelfieAttempt {
  driverId: string;
  progress: SelfieProgress;
  /** "simulator": test builds send a picture of their own. */
  source: 'simulator' | (() => Promise<FacePhoto>);
  /** The camera is not needed any more. */
  onPhotoTaken: () => void;
  /** Ends the attempt, which then fails and leaves nothing on the phone. */
  signal: AbortSignal;
}

/** Takes the photo, sends it and notes the selfie on this phone. Returns the driver's record with the new selfie. */
export async function runSelfieAttempt(attempt: SelfieAttempt): Promise<DriverProfile> {
  const { driverId, progress, signal } = attempt;
  progress.confirmed ??= await confirm(await sendPicture(attempt), signal);

  const driver = { ...(await ownRecord(attempt)), ...progress.confirmed };
  const marks = Promise.all([setLastSelfieDriverId(driverId), clearDriverSignedOutMark()]);
  await noted('marks', withSelfieTimeout(marks, 5_000, signal));
  return driver;
}

async function ownRecord({ driverId, progress, signal }: SelfieAttempt): Promise<DriverProfile> {
  const driver = progress.driver ?? (await readDriverRecord(signal));
  if (driver.id !== driverId) throw new Error('Phiên đăng nhập đã thay đổi. Vui lòng đăng nhập lại.');
  progress.driver = driver;
  return driver;
}

/** Returns the address of the stored picture. */
async function sendPicture(attempt: SelfieAttempt): Promise<string> {
  const { source, onPhotoTaken, signal } = attempt;
  if (source !== 'simulator') return sendPhoto(source, onPhotoTaken, signal);

  onPhotoTaken();
  const { verificationSelfieUrl } = await ownRecord(attempt);
  if (verificationSelfieUrl?.startsWith('/uploads/driver-selfie/')) return verificationSelfieUrl;
  return upload(await withSelfieTimeout(simulatorSelfieUploadUri(), 10_000, signal), 'image/png', signal);
}

async function sendPhoto(
  takePhoto: () => Promise<FacePhoto>,
  onPhotoTaken: () => void,
  signal: AbortSignal,
): Promise<string> {
  const files: Promise<string>[] = []; // a file that is finished only after the attempt is deleted, too
  try {
    const taking = takePhoto();
    files.push(taking.then(({ uri }) => uri));
    const { uri, width, height } = await noted('photo', withSelfieTimeout(taking, 10_000, signal));
    onPhotoTaken();

    const preparing = prepareDriverSelfieUpload(uri, width, height);
    files.push(preparing);
    return await upload(await noted('preparation', withSelfieTimeout(preparing, 15_000, signal)), 'image/jpeg', signal);
  } finally {
    for (const file of files) file.then(deleteFile).catch(() => undefined);
  }
}

const upload = (uri: string, type: string, signal: AbortSignal): Promise<string> =>
  requestWithDeadline((limit) => driverService.uploadVerificationSelfie(uri, type, limit), 30_000, signal, {
    diagnosticOperation: 'selfie_upload',
    skipNetworkNotice: true,
  });

const confirm = (imageUrl: string, signal: AbortSignal) =>
  requestWithDeadline((limit) => driverService.submitVerificationSelfie(imageUrl, limit), 15_000, signal, {
    diagnosticOperation: 'selfie_confirm',
    skipNetworkNotice: true,
  });

/** Reports to the diagnostics how a step on the phone ended. `requestWithDeadline` does so for requests. */
async function noted<T>(stage: string, step: Promise<T>): Promise<T> {
  const end = beginAccessStep('AD05', stage);
  try {
    const value = await step;
    end('success');
    return value;
  } catch (error) {
    end('failed');
    throw error;
  }
}
