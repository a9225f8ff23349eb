import { microphonePermission, requestMicrophonePermission } from '@/platform/audioRecorder';
import { isPermissionGranted, requestDevicePermission } from './devicePermission';
import { continueSystemPermissionAction, type PermissionActionScope } from './permissionAction';
import { showPermissionReminder } from './permissionReminder';

/**
 * Whether the app may record sound, after asking for it where that is possible. The way to the settings stays open, also
 * for a call that has ended, until `dismissOn` aborts.
 */
export async function ensureMicrophonePermission(
  scope?: PermissionActionScope,
  dismissOn?: AbortSignal,
): Promise<boolean> {
  const isCurrent = () => !scope?.signal.aborted && (scope?.shouldContinue() ?? true);
  // Where nothing has to be asked, nobody has to be here: a call also connects behind another app.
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
