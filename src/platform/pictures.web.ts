/*
 * Re-encodes, measures and uploads pictures in the browser, reading each address as a blob first.
 * `reencode` starts a worker for each picture and does the same work on the page if that worker
 * fails.
 */
import { readBlob } from './memoryFiles';
import type { PictureFile, PictureOptions } from './pictures';
import { type PictureOrder, type ReencodedPicture, reencodeContent } from './pictureWork';

export async function reencode(uri: string, options: PictureOptions): Promise<PictureFile> {
  const order: PictureOrder = { ...options, content: await readBlob(uri) };
  // The worker's script is loaded with the first picture, so without a connection it may fail to start.
  const picture = await reencodeBeside(order).catch(() => reencodeContent(order));
  // Null is an answer, not a failure of the worker, so a file that is no picture is not tried
  // again on the page.
  if (!picture) throw new Error('The file is no picture.');
  const { jpeg, width, height } = picture;
  return { uri: URL.createObjectURL(jpeg), width, height };
}

async function reencodeBeside(order: PictureOrder): Promise<ReencodedPicture> {
  const worker = new Worker(new URL('./pictureWorker', import.meta.url));
  try {
    // The `await` matters: without it, `finally` would end the worker before it has answered.
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = () => reject(new Error('The browser did not start the work on a picture.'));
      worker.postMessage(order);
    });
  } finally {
    worker.terminate(); // Also frees the photo's memory.
  }
}

export async function pictureSize(uri: string): Promise<{ width: number; height: number }> {
  const picture = await createImageBitmap(await readBlob(uri));
  // The size must be read before `close`, which sets both sides to 0.
  const { width, height } = picture;
  picture.close();
  return { width, height };
}

/** The browser's FormData needs a real file. */
export async function appendFile(
  form: FormData,
  field: string,
  file: { uri: string; name: string; type: string },
): Promise<void> {
  form.append(field, new File([await readBlob(file.uri)], file.name, { type: file.type }));
}
