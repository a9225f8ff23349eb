import { isAxiosError } from 'axios';
import type { ApiErrorBody } from '@/core/api/apiErrors';
import { captureApiAuthSession, getApiSessionRevision } from '@/core/api/apiToken';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { profileService } from '../profileService';
import { accountAsOwner, clearMatchingReferral, readReferralForBinding } from './pendingReferral';

/** The alert after the server has decided on a code. Null: no alert. */
type Outcome = [title: string, text: string] | null;

/** Refusals that end a code. If the server sends a text, it replaces ours. */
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

/**
 * Has the server bind the pending invite code to the signed-in account. If this fails, the code stays for the next try.
 */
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

/** Undefined if nothing is decided yet: the code stays for the next try. */
function refusal(error: unknown): Outcome | undefined {
  const answer = isAxiosError<ApiErrorBody>(error) ? error.response?.data : undefined;
  const outcome = FINAL_REFUSALS[answer?.code ?? ''];
  return outcome && [outcome[0], answer?.error || outcome[1]];
}
