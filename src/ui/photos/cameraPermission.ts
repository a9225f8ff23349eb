import { isPermissionGranted, requestDevicePermission } from '@/core/permissions/devicePermission';
import { continueSystemPermissionAction, type PermissionActionScope } from '@/core/permissions/permissionAction';
import { showPermissionReminder } from '@/core/permissions/permissionReminder';
import type { CameraDraft } from '@/core/screen/cameraDraft';
import { cameraPermission, requestCameraPermission } from '@/platform/camera';

/** The scope of the screen that wants a photo, and what the photo is for. Without a purpose it is a document. */
export interface PhotoCaptureOptions extends Partial<PermissionActionScope> {
  purpose?: 'chat' | 'delivery' | 'profile';
  /** What the user has entered. It is kept in case the phone closes the app while the camera is open. */
  draft?: CameraDraft;
}

const REMINDERS = {
  chat: 'Hãy cấp quyền Camera trong Cài đặt để chụp ảnh gửi trong hội thoại.',
  delivery: 'Bật quyền Camera trong Cài đặt để chụp chứng từ giao hàng.',
  profile: 'Hãy cấp quyền Camera trong Cài đặt để chụp ảnh đại diện.',
  document: 'Hồ sơ phải chụp trực tiếp. Hãy cấp quyền Camera để tiếp tục.',
};

/** Whether the screen that asked is still there to receive a photo. */
export function isStillWanted({ signal, shouldContinue }: PhotoCaptureOptions): boolean {
  return !signal?.aborted && (shouldContinue?.() ?? true);
}

/**
 * Asks for the camera. If the system no longer shows its prompt, offers the settings. True if the camera may be used.
 */
export async function ensureCameraPermission(options: PhotoCaptureOptions = {}): Promise<boolean> {
  const stillWanted = () => isStillWanted(options);
  const granted = await continueSystemPermissionAction({
    signal: options.signal,
    shouldContinue: stillWanted,
    request: async () => (await requestCameraAccess(stillWanted)) || null,
    read: async () => isPermissionGranted(await cameraPermission()) || null,
    remind: (onOpenSettings) =>
      showPermissionReminder('camera', 'Cần quyền camera', REMINDERS[options.purpose ?? 'document'], stillWanted, {
        onOpenSettings,
        readPermission: cameraPermission,
      }),
  });
  return granted === true;
}

/** One request through the system's prompt. `automatic`: the user has not pressed anything for it. */
export async function requestCameraAccess(shouldContinue = () => true, automatic = false): Promise<boolean> {
  const answer = await requestDevicePermission({
    key: 'camera',
    read: cameraPermission,
    request: requestCameraPermission,
    shouldContinue,
    automatic,
  });
  return answer !== null && isPermissionGranted(answer);
}
