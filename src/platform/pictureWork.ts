import type { PictureOptions } from './pictures';

export interface PictureOrder extends PictureOptions {
  content: Blob;
}

/** Null if the file is no picture. */
export type ReencodedPicture = { jpeg: Blob; width: number; height: number } | null;

/** Resizes a picture in the browser and writes it as a JPEG. Normally runs in a worker. */
export const reencodeContent = (order: PictureOrder): Promise<ReencodedPicture> => draw(order).catch(() => null);

async function draw({ content, quality, ...wanted }: PictureOrder): Promise<ReencodedPicture> {
  const picture = await createImageBitmap(content); // The picture is turned upright, according to the camera's data.
  const shape = picture.width / picture.height;
  const width = Math.round(wanted.width ?? (wanted.height ? wanted.height * shape : picture.width));
  const height = Math.round(wanted.height ?? (wanted.width ? wanted.width / shape : picture.height));

  const canvas = new OffscreenCanvas(width, height);
  // The JPEG is made in memory, so the picture must not be on the graphics card.
  const pen = canvas.getContext('2d', { willReadFrequently: true });
  if (!pen) return null;
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, 0, 0, width, height);
  picture.close();
  return { jpeg: await canvas.convertToBlob({ type: 'image/jpeg', quality }), width, height };
}
