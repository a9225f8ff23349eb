import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import { Image } from 'react-native';
import { deleteEarlierPhotos } from './photoFiles';

export interface PictureFile {
  uri: string;
  width: number;
  height: number;
}

/** Give one side, if any; the other follows. */
export interface PictureOptions {
  width?: number;
  height?: number;
  quality: number;
}

/** Writes a new JPEG, also without resizing. Nothing else of the file goes along, such as where the photo was taken. */
export async function reencode(uri: string, { width, height, quality }: PictureOptions): Promise<PictureFile> {
  await deleteEarlierPhotos();
  // Decoded no larger than needed: a whole photo of 50 megapixels takes 200 MB, and Android ends the app for that.
  const context = ImageManipulator.manipulate(uri, { maxWidth: width, maxHeight: height });
  if (width || height) context.resize({ width, height });
  const picture = await context.renderAsync();
  try {
    const file = await picture.saveAsync({ compress: quality, format: SaveFormat.JPEG });
    return { uri: file.uri, width: file.width, height: file.height };
  } finally {
    picture.release(); // a decoded photo holds some 20 MB
    context.release();
  }
}

/** Rejects when the file is no picture. */
export function pictureSize(uri: string): Promise<{ width: number; height: number }> {
  return Image.getSize(uri);
}

/** Adds a local file to an upload. */
export async function appendFile(
  form: FormData,
  field: string,
  file: { uri: string; name: string; type: string },
): Promise<void> {
  form.append(field, file as unknown as Blob); // the phone's FormData reads the address itself
}
