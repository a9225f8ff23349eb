import type { PictureOptions } from './pictures';

export interface PictureOrder extends PictureOptions {
  content: Blob;
}

/** Null: the file is no picture. */
export type ReencodedPicture = { jpeg: Blob; width: number; height: number } | null;

/** Makes a picture ready in a browser, wherever it is called: beside the page as a rule. */
export const reencodeContent = (order: PictureOrder): Promise<ReencodedPicture> => draw(order).catch(() => null);

async function draw({ content, quality, ...wanted }: PictureOrder): Promise<ReencodedPicture> {
  const picture = await createImageBitmap(content); // upright, as the camera noted it
  const shape = picture.width / picture.height;
  const width = Math.round(wanted.width ?? (wanted.height ? wanted.height * shape : picture.width));
  const height = Math.round(wanted.height ?? (wanted.width ? wanted.width / shape : picture.height));

  const canvas = new OffscreenCanvas(width, height);
  const pen = canvas.getContext('2d', { willReadFrequently: true }); // the JPEG is made in memory, not on the graphics card
  if (!pen) return null;
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, 0, 0, width, height);
  picture.close();
  return { jpeg: await canvas.convertToBlob({ type: 'image/jpeg', quality }), width, height };
}
