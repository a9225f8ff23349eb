import { readBlob } from './memoryFiles';
import type { PictureFile } from './pictures';

export async function reencode(
  uri: string,
  options: { width?: number; height?: number; quality: number },
): Promise<PictureFile> {
  const picture = await createImageBitmap(await readBlob(uri)); // upright, as the camera noted it
  const shape = picture.width / picture.height;
  const width = Math.round(options.width ?? (options.height ? options.height * shape : picture.width));
  const height = Math.round(options.height ?? (options.width ? options.width / shape : picture.height));

  const canvas = new OffscreenCanvas(width, height);
  const pen = canvas.getContext('2d', { willReadFrequently: true }); // the JPEG is made in memory, not on the graphics card
  if (!pen) throw new Error('The browser draws no pictures.');
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, 0, 0, width, height);
  picture.close();
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: options.quality });
  return { uri: URL.createObjectURL(jpeg), width, height };
}

export async function pictureSize(uri: string): Promise<{ width: number; height: number }> {
  const picture = await createImageBitmap(await readBlob(uri));
  const { width, height } = picture;
  picture.close();
  return { width, height };
}

/** The browser's form needs a real file. */
export async function appendFile(
  form: FormData,
  field: string,
  file: { uri: string; name: string; type: string },
): Promise<void> {
  form.append(field, new File([await readBlob(file.uri)], file.name, { type: file.type }));
}
