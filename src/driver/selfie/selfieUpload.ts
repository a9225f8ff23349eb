import { bundledFile, cacheFolder, copyFile, fileInfo } from '@/platform/files';
import { reencode } from '@/platform/pictures';

/** In pixels. */
export const DRIVER_SELFIE_MAX_LONG_EDGE = 960;
export const DRIVER_SELFIE_JPEG_QUALITY = 0.72;

/** Writes the photo as a JPEG of the size that the server wants, and returns the new file. */
export async function prepareDriverSelfieUpload(uri: string, width = 0, height = 0): Promise<string> {
  const isTooLarge = Math.max(width, height) > DRIVER_SELFIE_MAX_LONG_EDGE;
  const longEdge = width >= height ? 'width' : 'height';
  const size = isTooLarge ? { [longEdge]: DRIVER_SELFIE_MAX_LONG_EDGE } : {};
  return (await reencode(uri, { ...size, quality: DRIVER_SELFIE_JPEG_QUALITY })).uri;
}

/** The picture that test builds send in place of a photo. */
export async function simulatorSelfieUploadUri(): Promise<string> {
  if (!cacheFolder) throw new Error('SIMULATOR_CACHE_UNAVAILABLE');
  const uri = `${cacheFolder}simulator-selfie-upload-v1.png`;
  if (!(await fileInfo(uri)).exists) {
    await copyFile(await bundledFile(require('../../../assets/driver/simulator-selfie.png')), uri);
  }
  return uri;
}

/** The result of a step. Fails when the time is over or the attempt ends; the step itself goes on. */
export function withSelfieTimeout<T>(step: PromiseLike<T>, timeoutMs = 15_000, signal?: AbortSignal): Promise<T> {
  let end = () => {};
  const interruption = new Promise<never>((_, fail) => {
    const stop = () => fail(new Error('Đã dừng xác minh.'));
    const expire = () => fail(new Error('Quá thời gian xử lý xác minh. Vui lòng thử lại.'));
    const timer = setTimeout(expire, timeoutMs);
    signal?.addEventListener('abort', stop);
    end = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', stop);
    };
    if (signal?.aborted) stop();
  });
  return Promise.race([interruption, step]).finally(end);
}
