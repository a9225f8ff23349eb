import { uploadRegistrationImage } from '@/auth/registration/uploadRegistrationImage';
import { fieldsOf } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { answerStatus } from '@/core/api/apiErrors';
import { pathId } from '@/core/api/pathId';
import { randomUUID } from '@/platform/crypto';
import { REVIEW_CHANGED_ELSEWHERE, saveProfileUpdate } from './profileUpdate';
import { readRiderReview } from './readRiderReview';
import { emitRiderReview } from './riderReviewBroadcast';
import { fieldIn, type ProfileReviewView, type RiderReviewChange, type RiderReviewValue } from './riderReviewModel';
import { isSameReviewValue } from './riderReviewRules';

/** The value has changed on the server since the rider began to edit it, or waits for an operator. Nothing was sent. */
export class RiderReviewConflictError extends Error {
  override message = REVIEW_CHANGED_ELSEWHERE;

  /** The newer review. */
  readonly view: ProfileReviewView;

  constructor(view: ProfileReviewView) {
    super();
    this.view = view;
  }
}

const MOST_REMEMBERED = 100;
/**
 * The submission ids of single changes. A change that is sent again after a lost answer keeps its id, so that it does
 * not count as a second one.
 */
const submissionIds = new Map<string, string>();

export const riderReviewService = {
  async get(signal?: AbortSignal): Promise<ProfileReviewView> {
    const { data } = await apiClient.get<unknown>('/me/rider-review', { signal });
    return readRiderReview(data);
  },

  /** What the server has saved of a submission. Null if it never arrived. */
  async receipt(submissionId: string, signal?: AbortSignal): Promise<ProfileReviewView | null> {
    const path = `/me/rider-review/submissions/${pathId(submissionId)}`;
    const answer = await apiClient.get<unknown>(path, { signal }).catch((error) => {
      if (answerStatus(error) === 404) return null;
      throw error;
    });
    if (!answer) return null;
    const { id, view } = fieldsOf(answer.data);
    if (id !== submissionId) throw unconfirmed();
    return readRiderReview(view);
  },

  /** Proposes one value. If the same value is sent again for the same review, it keeps its submission id. */
  submit(
    view: ProfileReviewView,
    key: string,
    value: RiderReviewValue,
    signal: AbortSignal,
    isCurrent: () => boolean,
  ): Promise<ProfileReviewView> {
    const id = submissionIdOf(JSON.stringify([view.userId, view.version, key, value]));
    return riderReviewService.submitBatch(view, [{ key, value }], id, signal, isCurrent);
  },

  /** Proposes values that belong together. `baseView` is the review that the rider has edited. */
  async submitBatch(
    baseView: ProfileReviewView,
    changes: readonly RiderReviewChange[],
    submissionId: string,
    signal: AbortSignal,
    isCurrent: () => boolean,
  ): Promise<ProfileReviewView> {
    const fresh = await riderReviewService.get(signal);
    if (!isCurrent()) throw new Error('Đã dừng gửi hồ sơ.');
    if (fresh.userId !== baseView.userId || fresh.revision < baseView.revision) throw unconfirmed();
    if (isApplied(fresh, changes, submissionId)) return fresh;

    const proposals = changes.map(({ key, value }) => {
      const known = fieldIn(baseView, key);
      const now = fieldIn(fresh, key);
      if (!now?.editable || now.fingerprint !== known?.fingerprint) throw new RiderReviewConflictError(fresh);
      return { key, value, fingerprint: now.fingerprint };
    });
    const submission = { version: fresh.version, submissionId, changes: proposals };
    const options = { signal, skipReconnectionWait: true }; // after a lost connection, the outcome is looked up at once
    const send = async () =>
      readRiderReview((await apiClient.post<unknown>('/me/rider-review', submission, options)).data);
    const view = await saveProfileUpdate(send, () => riderReviewService.receipt(submissionId, signal), isCurrent);
    if (isCurrent()) emitRiderReview(view);
    return view;
  },
};

export const riderIdentityService = {
  /** Uploads any picture of the review, including the avatar. Returns the value for the picture's field. */
  uploadImage: (uri: string, signal?: AbortSignal): Promise<string> =>
    uploadRegistrationImage('/me/rider-identity/uploads', uri, 'cccd.jpg', 'image/jpeg', signal),
};

/**
 * Whether an earlier try has arrived. For documents, equal values are not enough: they may come from an earlier
 * submission that was refused.
 */
function isApplied(view: ProfileReviewView, changes: readonly RiderReviewChange[], submissionId: string): boolean {
  const isSame = ({ key, value }: RiderReviewChange) => {
    const field = fieldIn(view, key);
    return field !== undefined && isSameReviewValue(field.value, value);
  };
  const isPersonal = changes.length === 1 && ['avatar', 'emergencyContact'].includes(changes[0].key);
  const isOurs = ({ key }: RiderReviewChange) => fieldIn(view, key)?.requestId === submissionId;
  return changes.every(isSame) && (isPersonal || changes.some(isOurs));
}

function submissionIdOf(change: string): string {
  const known = submissionIds.get(change);
  if (known) return known;
  if (submissionIds.size >= MOST_REMEMBERED) {
    const [oldest] = submissionIds.keys();
    submissionIds.delete(oldest);
  }
  const id = randomUUID();
  submissionIds.set(change, id);
  return id;
}

const unconfirmed = () => new Error('Chưa xác nhận được kết quả cập nhật.');
