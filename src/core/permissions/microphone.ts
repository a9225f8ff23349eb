import { microphonePermission, requestMicrophonePermission } from '@/platform/audioRecorder';
import { isPermissionGranted, requestDevicePermission } from './devicePermission';
import { continueSystemPermissionAction, type PermissionActionScope } from './permissionAction';
import { showPermissionReminder } from './permissionReminder';

/**
 * Whether the app may record sound. Asks for the permission if needed. The reminder that leads to the settings stays
 * open until `dismissOn` aborts, even if the call has ended.
 */
export async function ensureMicrophonePermission(
  scope?: PermissionActionScope,
  dismissOn?: AbortSignal,
): Promise<boolean> {
  const isCurrent = () => !scope?.signal.aborted && (scope?.shouldContinue() ?? true);
  // With the permission, the app need not be in front: a call also connects while the user looks at another app.
  if (isPermissionGranted(await microphonePermission())) return isCurrent();

  const granted = await continueSystemPermissionAction({
    signal: scope?.signal,
    shouldContinue: isCurrent,
    async request() {
      const answer = await requestDevicePermission({
        key: 'microphone',
        read: microphonePermission,
        request: requestMicrophonePermission,
        shouldContinue: isCurrent,
      });
      return answer && isPermissionGranted(answer) ? true : null;
    },
    read: async () => (isPermissionGranted(await microphonePermission()) ? true : null),
    remind: (onOpenSettings) =>
      showPermissionReminder(
        'microphone',
        'Cần quyền microphone',
        'Bật quyền microphone trong Cài đặt để gọi hoặc ghi âm chuyến đi.',
        isCurrent,
        { onOpenSettings, readPermission: microphonePermission, dismissOn },
      ),
  });
  return granted === true;
}
