import type { PermissionActionScope } from '@/core/permissions/permissionAction';
import { launchChatImageLibrary, launchKycCamera } from '@/ui/photos/photoCapture';
import { resizeWithin } from '@/ui/photos/resizeWithin';
import { shrinkPhoto } from '@/ui/photos/shrinkPhoto';

const LONGEST_SIDE = 1_600;
const QUALITY = 0.75;

/** A photo made small enough to send. Null: the user cancelled, or nobody waits for it any more. */
export async function pickChatImage(
  source: 'camera' | 'library',
  { signal, shouldContinue }: PermissionActionScope,
): Promise<string | null> {
  const isCurrent = () => !signal.aborted && shouldContinue();
  if (!isCurrent()) return null;
  const photo =
    source === 'camera'
      ? await launchKycCamera({ signal, shouldContinue, purpose: 'chat' })
      : await launchChatImageLibrary({ signal, shouldContinue });
  if (!photo || !isCurrent()) return null;

  const { uri } = await shrinkPhoto(photo, { ...resizeWithin(LONGEST_SIDE, photo), quality: QUALITY });
  return isCurrent() ? uri : null;
}
