import type { CameraDraft } from '@/core/screen/cameraDraft';
import { pickPhoto } from '@/platform/camera';
import { keepOnly } from '@/ui/photos/photoCapture';
import { resizeWithin } from '@/ui/photos/resizeWithin';
import { shrinkPhoto } from '@/ui/photos/shrinkPhoto';

const LONG_EDGE = 1_600;
const QUALITY = 0.7;

/** A photo of the phone's library, made small enough to send. Null: the user cancelled. */
export async function pickCompressedSupportImage(draft: CameraDraft, onPicked = () => {}): Promise<string | null> {
  try {
    await keepOnly(draft);
    const photo = await pickPhoto();
    if (!photo) return null;
    onPicked();
    return (await shrinkPhoto(photo, { ...resizeWithin(LONG_EDGE, photo), quality: QUALITY })).uri;
  } finally {
    void keepOnly();
  }
}
