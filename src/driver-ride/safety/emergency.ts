import { presentAlertInQueue } from '@/core/popups/queuedAlert';
import type { AlertButton } from '@/platform/alert';
import { openUrl } from '@/platform/links';
import { resolveWithin } from '@/platform/resolveWithin';
import { shareRecording } from './shareRecording';
import { explainSafetyFailure } from './showSafetyAlert';
import type { TripAudioRecord } from './tripAudioRules';

const EMERGENCY_NUMBER = '113';
const LONGEST_WAIT_MS = 3_000;

/** The state of the ride's recording when the user needs an answer. */
type Evidence = TripAudioRecord | 'none' | 'failed' | 'late';

/** Keeps the ride's recording as evidence. Never fails, and answers within seconds: the user may be in danger. */
export function secureEvidence(rideId: string): Promise<Evidence> {
  const secure = async (): Promise<Evidence> => {
    const { protectAndGetLatestTripAudio } = await import('./tripAudioRecorder');
    return (await protectAndGetLatestTripAudio(rideId)) ?? 'none';
  };
  return resolveWithin<Evidence>(
    secure().catch(() => 'failed'),
    LONGEST_WAIT_MS,
    'late',
  );
}

/** Offers the emergency call, even if nothing else works, and whichever screen is open by now. */
export async function offerHelp(evidence: Evidence): Promise<void> {
  const buttons: AlertButton[] = [{ text: 'Đóng', style: 'cancel' }];
  if (typeof evidence === 'object') {
    buttons.push({ text: 'Chia sẻ bản ghi', onPress: () => void shareRecording(evidence) });
  }
  buttons.push({ text: `Gọi ${EMERGENCY_NUMBER}`, style: 'destructive', onPress: () => void dialEmergencyNumber() });

  await presentAlertInQueue('Trợ giúp khẩn cấp', messageAbout(evidence), { buttons, staysOpen: true });
  if (evidence === 'failed') await explainSafetyFailure(null, 'Không thể bảo toàn bản ghi hiện tại.', () => true);
}

function messageAbout(evidence: Evidence): string {
  if (typeof evidence === 'object') {
    return 'Bản ghi đã dừng và được giữ 30 ngày. Bạn có thể gọi 113 hoặc chia sẻ làm bằng chứng.';
  }
  const call = 'Gọi ngay nếu bạn cảm thấy không an toàn.';
  return evidence === 'none' ? `${call} Hiện chuyến chưa có bản ghi âm.` : call;
}

async function dialEmergencyNumber(): Promise<void> {
  try {
    await openUrl(`tel:${EMERGENCY_NUMBER}`);
  } catch {
    const message = `Không mở được ứng dụng gọi điện. Hãy tự bấm số ${EMERGENCY_NUMBER}.`;
    await explainSafetyFailure(null, message, () => true);
  }
}
