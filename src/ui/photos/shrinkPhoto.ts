import type { Photo } from '@/platform/camera';
import { deleteFile } from '@/platform/files';
import { type PictureOptions, reencode } from '@/platform/pictures';

/** Makes a photo ready to be sent, without the place where it was taken. The original file is deleted. */
export async function shrinkPhoto<Taken extends Photo>(photo: Taken, options: PictureOptions): Promise<Taken> {
  try {
    const { uri, width, height } = await reencode(photo.uri, options);
    return { ...photo, uri, width, height };
  } finally {
    deleteFile(photo.uri).catch(() => {}); // in the background
  }
}
