import { isAxiosError } from 'axios';
import type { ApiErrorBody } from '@/core/api/apiErrors';
import { captureApiAuthSession, getApiSessionRevision } from '@/core/api/apiToken';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { profileService } from '../profileService';
import { accountAsOwner, clearMatchingReferral, readReferralForBinding } from './pendingReferral';

/** What the user reads once the code is done with; null: nothing. */
type Outcome = [title: string, text: string] | null;

/** Refusals that end a code. A text of the server takes the place of ours. */
const FINAL_REFUSALS: Partial<Record<string, Outcome>> = {
  ALREADY_BOUND: null,
  ALREADY_OWNED: [
    'Không gắn được mã này',
    'Bạn hiện đã thuộc về một tài xế khác. Vui lòng liên hệ hỗ trợ nếu cần đổi.',
  ],
  INACTIVE: ['Mã giới thiệu đang tạm ngưng', 'Mã này hiện không hoạt động. Liên hệ admin để biết thêm.'],
  INVALID: ['Mã giới thiệu không hợp lệ', 'Mã không đúng hoặc đã hết hạn. Kiểm tra lại rồi nhập tay trong Hồ sơ.'],
};

let running: { identity: string; done: Promise<void> } | null = null;

/** Gives the account that is signed in the invite code that waits for one. What fails on the way is tried again later. */
export async function tryBindPendingInvite(): Promise<void> {
  const { token, profile } = useAuthStore.getState();
  if (!token || !profile) return;
  const isSameSession = captureApiAuthSession();
  const isCurrent = () => isSameSession() && signedInAccount(useAuthStore.getState()) === profile.id;

  const code = await readReferralForBinding(profile, isCurrent).catch(() => null);
  if (!code || !isCurrent()) return;

  const identity = JSON.stringify([profile.id, getApiSessionRevision(), code]);
  if (running?.identity === identity) return running.done;
  const attempt = { identity, done: bind(code, profile.id, isCurrent) };
  running = attempt;
  try {
    await attempt.done;
  } finally {
    if (running === attempt) running = null;
  }
}

async function bind(code: string, accountId: string, isCurrent: () => boolean): Promise<void> {
  const outcome = await profileService.bindReferral(code).then(acceptance, refusal);
  if (outcome === undefined || !isCurrent()) return;
  await clearMatchingReferral(code, accountAsOwner(accountId), isCurrent).catch(() => {});
  if (outcome && isCurrent()) void showQueuedAlert(...outcome);
}

function acceptance({ commissionEligible }: { commissionEligible: boolean }): Outcome {
  return [
    'Đã gắn mã giới thiệu',
    commissionEligible ? 'Mã giới thiệu đã được ghi nhận.' : 'Đã cập nhật mã giới thiệu.',
  ];
}

/** undefined: nothing is decided yet, and the next sign-in tries again. */
function refusal(error: unknown): Outcome | undefined {
  const answer = isAxiosError<ApiErrorBody>(error) ? error.response?.data : undefined;
  const outcome = FINAL_REFUSALS[answer?.code ?? ''];
  return outcome && [outcome[0], answer?.error || outcome[1]];
}
