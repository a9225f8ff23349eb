import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import { Image } from 'react-native';
import { deleteEarlierPhotos } from './photoFiles';

export interface PictureFile {
  uri: string;
  width: number;
  height: number;
}

/** Set at most one side; the other follows from it. */
export interface PictureOptions {
  width?: number;
  height?: number;
  quality: number;
}

/** Writes a new JPEG, even if the size stays the same. This drops all other data, such as where the photo was taken. */
export async function reencode(uri: string, { width, height, quality }: PictureOptions): Promise<PictureFile> {
  await deleteEarlierPhotos();
  // Decodes the photo no larger than needed. A whole one of 50 megapixels takes 200 MB, and Android would end the app.
  const context = ImageManipulator.manipulate(uri, { maxWidth: width, maxHeight: height });
  if (width || height) context.resize({ width, height });
  const picture = await context.renderAsync();
  try {
    const file = await picture.saveAsync({ compress: quality, format: SaveFormat.JPEG });
    return { uri: file.uri, width: file.width, height: file.height };
  } finally {
    picture.release(); // A decoded photo takes some 20 MB.
    context.release();
  }
}

/** Rejects if the file is no picture. */
export function pictureSize(uri: string): Promise<{ width: number; height: number }> {
  return Image.getSize(uri);
}

/** Adds a local file to an upload. */
export async function appendFile(
  form: FormData,
  field: string,
  file: { uri: string; name: string; type: string },
): Promise<void> {
  form.append(field, file as unknown as Blob); // The phone's FormData reads the file from its address.
}
