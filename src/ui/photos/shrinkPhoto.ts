import type { Photo } from '@/platform/camera';
import { deleteFile } from '@/platform/files';
import { type PictureOptions, reencode } from '@/platform/pictures';

/** A photo made ready to be sent, without the place where it was taken. The large one is gone afterwards. */
export async function shrinkPhoto<Taken extends Photo>(photo: Taken, options: PictureOptions): Promise<Taken> {
  try {
    const { uri, width, height } = await reencode(photo.uri, options);
    return { ...photo, uri, width, height };
  } finally {
    deleteFile(photo.uri).catch(() => {}); // nobody waits for it
  }
}
