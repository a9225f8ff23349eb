import type { PermissionActionScope } from '@/core/permissions/permissionAction';
import type { CameraDraft } from '@/core/screen/cameraDraft';
import { interruptedKycPhoto, launchChatImageLibrary, launchKycCamera } from '@/ui/photos/photoCapture';
import { resizeWithin } from '@/ui/photos/resizeWithin';
import { shrinkPhoto } from '@/ui/photos/shrinkPhoto';

const LONGEST_SIDE = 1_600;
const QUALITY = 0.75;

/** "interrupted": the photo was taken, but the phone has ended the app behind the camera. */
export type ChatImageSource = 'camera' | 'interrupted' | 'library';

const LAUNCHERS = { camera: launchKycCamera, interrupted: interruptedKycPhoto, library: launchChatImageLibrary };

/** A photo that is small enough to send. Null if the user has cancelled or left. */
export async function pickChatImage(
  source: ChatImageSource,
  { signal, shouldContinue }: PermissionActionScope,
  draft?: CameraDraft,
): Promise<string | null> {
  const isCurrent = () => !signal.aborted && shouldContinue();
  if (!isCurrent()) return null;
  const photo = await LAUNCHERS[source]({ signal, shouldContinue, purpose: 'chat', draft });
  if (!photo || !isCurrent()) return null;

  const { uri } = await shrinkPhoto(photo, { ...resizeWithin(LONGEST_SIDE, photo), quality: QUALITY });
  return isCurrent() ? uri : null;
}
