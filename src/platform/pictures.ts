import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import { Image } from 'react-native';

export interface PictureFile {
  uri: string;
  width: number;
  height: number;
}

/** Writes a new JPEG, also without resizing. Give one side; the other follows. */
export async function reencode(
  uri: string,
  options: { width?: number; height?: number; quality: number },
): Promise<PictureFile> {
  const { width, height, quality } = options;
  const context = ImageManipulator.manipulate(uri);
  if (width || height) context.resize({ width, height });
  const picture = await context.renderAsync();
  try {
    const file = await picture.saveAsync({ compress: quality, format: SaveFormat.JPEG });
    return { uri: file.uri, width: file.width, height: file.height };
  } finally {
    picture.release(); // a decoded photo holds some 50 MB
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
