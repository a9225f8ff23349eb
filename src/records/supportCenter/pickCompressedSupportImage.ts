import { pickPhoto } from '@/platform/camera';
import { resizeWithin } from '@/ui/photos/resizeWithin';
import { shrinkPhoto } from '@/ui/photos/shrinkPhoto';

const LONG_EDGE = 1_600;
const QUALITY = 0.7;

/** A photo of the phone's library, made small enough to send. Null: the user cancelled. */
export async function pickCompressedSupportImage(onPicked = () => {}): Promise<string | null> {
  const photo = await pickPhoto();
  if (!photo) return null;
  onPicked();
  return (await shrinkPhoto(photo, { ...resizeWithin(LONG_EDGE, photo), quality: QUALITY })).uri;
}
