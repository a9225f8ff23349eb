/*
 * Runs the dialogues around starting and stopping a ride's recording. A start gets the user's
 * consent and then hands over to the recorder; a stop asks for confirmation, ends the recording
 * and offers to share it. The recorder and file code are imported only when a press needs them.
 * Both paths give their alerts an `isCurrent` check, so an answer that comes after it has turned
 * false does nothing.
 */
import { useRef } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { usePermissionAction } from '@/core/permissions/permissionAction';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { useLatest } from '@/platform/useLatest';
import type { RideStatus } from '@/rides/record/ride';
import { shareRecording } from './shareRecording';
import { explainSafetyFailure, showSafetyAlert } from './showSafetyAlert';
import { canRecordTripAudio } from './tripAudioRules';

export interface RecordedRide {
  rideId: string;
  status: RideStatus;
  /** The role of the user who records. */
  role: UserRole;
}

/** Starts and stops the recording of a ride. */
export function useRecordButton({ rideId, status, role }: RecordedRide) {
  const beginPermissionAction = usePermissionAction(rideId);
  const stopping = useScreenAction(`stop-audio:${rideId}`);
  const latestStatus = useLatest(status);
  // A ref changes at once, without a render, so a second press is ignored even while the consent
  // question is open.
  const isStarting = useRef(false);

  const start = async () => {
    if (isStarting.current) return;
    isStarting.current = true;
    const { signal, shouldContinue } = beginPermissionAction();
    // Reads the status through the ref, because the ride can end while a question is open; the
    // `status` of this render would be out of date.
    const isCurrent = () => shouldContinue() && canRecordTripAudio(latestStatus.current);
    try {
      // Consent given earlier returns true without looking at `isCurrent`, hence the second check.
      if (!(await hasConsent(isCurrent, signal)) || !isCurrent()) return;
      const { startTripAudio } = await import('./tripAudioRecorder');
      // The recorder goes on asking `shouldContinue` while it waits for the microphone, and
      // `signal` cancels the start.
      await startTripAudio({ rideId, role, status: latestStatus.current, signal, shouldContinue: isCurrent });
    } catch (error) {
      await explainSafetyFailure(error, 'Không thể bắt đầu ghi âm.', isCurrent);
    } finally {
      isStarting.current = false;
    }
  };

  const stop = () =>
    stopping.run(async ({ isCurrent }) => {
      if (!(await confirmStop(isCurrent))) return;
      try {
        const { stopTripAudio } = await import('./tripAudioRecorder');
        const record = await stopTripAudio({ sosProtected: false });
        // Null means nothing was saved: no recording ran, it was shorter than a second, or another
        // start or stop was in progress.
        if (!record) return;
        // Sharing gets the record itself, not the screen's `isCurrent`, so its failure is still
        // explained after the screen has closed.
        const share = { text: 'Chia sẻ', onPress: () => void shareRecording(record) };
        const buttons = [{ text: 'Đóng', style: 'cancel' as const }, share];
        await showSafetyAlert('Đã lưu bản ghi', 'Bạn có thể chia sẻ bản ghi khi cần hỗ trợ.', buttons, isCurrent);
      } catch (error) {
        await explainSafetyFailure(error, 'Không thể dừng ghi âm.', isCurrent);
      }
    });

  return { start, stop };
}

/** If the user has not agreed yet, asks them. */
async function hasConsent(isCurrent: () => boolean, signal: AbortSignal): Promise<boolean> {
  const { acceptTripAudioConsent, hasTripAudioConsent } = await import('./tripAudioFiles');
  if (await hasTripAudioConsent()) return true;

  let agreed = false;
  const agree = () => {
    // Agreement counts only if the start is still wanted at the moment of the press.
    agreed = isCurrent();
  };
  const message =
    'Ghi âm an toàn chuyến đi\nChỉ ghi khi bạn bật. Bản ghi lưu trên điện thoại, không tải lên máy chủ và tự xoá sau 7 ngày. Hãy báo cho người đi cùng.';
  await showQueuedAlert('', message, {
    buttons: [
      { text: 'Để sau', style: 'cancel' },
      { text: 'Đồng ý và bật', onPress: agree },
    ],
    cancelable: true,
    isCurrent,
    dismissOn: signal,
  });
  if (agreed) acceptTripAudioConsent().catch(() => {}); // if this fails, the next recording asks again
  return agreed;
}

async function confirmStop(isCurrent: () => boolean): Promise<boolean> {
  // Stays false unless the stop button is pressed, so closing the alert in another way lets the
  // recording run on.
  let confirmed = false;
  const confirm = () => {
    confirmed = true;
  };
  const buttons = [
    { text: 'Tiếp tục ghi', style: 'cancel' as const },
    { text: 'Dừng và lưu', onPress: confirm },
  ];
  await showSafetyAlert('Dừng ghi âm?', 'Bản ghi sẽ được lưu riêng trên điện thoại này.', buttons, isCurrent);
  return confirmed;
}
