/*
 * Shows a dialog for one reviewed value and carries its draft through checking, sending and
 * recovery. The hook keeps the draft apart from `base`, the review that a submission is measured
 * against, and from `underWay`, a sent value whose fate may be unknown. A press checks the draft,
 * closes if nothing changed, and otherwise sends it. A conflict moves `base` forward and keeps the
 * draft, while an unknown outcome is settled by the next press or by a newer `view` from the page.
 */
import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { answerStatus, extractFieldErrors, wasRefused } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAuthAction } from '@/core/screen/useAuthAction';
import { showAlert } from '@/platform/alert';
import { AccountEditModalLayout } from '@/ui/account/AccountEditModalLayout';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { EmergencyContactField } from './EmergencyContactField';
import { profileUpdateFailure, REVIEW_CHANGED_ELSEWHERE } from './profileUpdate';
import { type ReviewEntry, type ReviewEntryErrors, reviewEdit, reviewEntry } from './reviewEdit';
import { fieldIn, type ProfileReviewField, type ProfileReviewView, type RiderReviewValue } from './riderReviewModel';
import { isSameReviewValue } from './riderReviewRules';
import { RiderReviewConflictError, riderReviewService } from './riderReviewService';

interface Props {
  view: ProfileReviewView;
  /** The value to edit, as the page showed it. */
  field: ProfileReviewField;
  /**
   * Called on cancel, or when the rider submits an unchanged value. A completed save calls
   * `onSaved` alone.
   */
  onClose: () => void;
  /** Called with the review as it is after the change. */
  onSaved: (view: ProfileReviewView) => void;
}

/**
 * Edits one of the rider's reviewed values and sends it to the operator. Works only in the session in which it was
 * opened.
 */
export function RiderReviewEditModal({ view, field, onClose, onSaved }: Props) {
  const { key, label, required } = field;
  const edit = useReviewEdit({ view, field, onClose, onSaved });
  const { entry, errors, refusal, busy, editable, change } = edit;
  const isContact = key === 'emergencyContact';

  // The inputs are locked while busy, so the draft cannot drift from the value being sent. A
  // refusal takes precedence over the notice that the field is not editable.
  return (
    <AccountEditModalLayout
      title={label}
      inlineTitle={!isContact}
      actionLabel="Cập nhật"
      busy={busy}
      disabled={!editable}
      error={refusal ?? (editable ? null : REVIEW_CHANGED_ELSEWHERE)}
      onCancel={onClose}
      onSubmit={edit.submit}
    >
      {isContact ? (
        <EmergencyContactField
          value={entry.contact}
          onChange={(contact) => change({ ...entry, contact })}
          nameError={errors.name}
          phoneError={errors.phone}
          required={required}
          editable={editable && !busy}
        />
      ) : (
        <AccountEditTextField
          label={label}
          showLabel={false}
          value={entry.text}
          onChangeText={(text) => change({ ...entry, text })}
          error={errors.text}
          required={required}
          editable={editable && !busy}
          maxLength={255}
        />
      )}
    </AccountEditModalLayout>
  );
}

function useReviewEdit({ view, field, onClose, onSaved }: Props) {
  const { key } = field;
  const navigation = useNavigation();
  // The initializer runs at mount, so the check stays bound to the session of that moment, not to
  // that of a later render.
  const [isSameSession] = useState(captureApiAuthSession);
  const action = useAuthAction(`rider-review:${key}`, navigation);
  // The review that the rider edits: a value that has changed since then must not be overwritten.
  const [base, setBase] = useState(view);
  const [entry, setEntry] = useState(() => reviewEntry(field.value));
  const [errors, setErrors] = useState<ReviewEntryErrors>({});
  const [refusal, setRefusal] = useState<string | null>(field.status === 'REJECTED' ? field.reason : null);
  // The value that was sent, and perhaps saved.
  const [underWay, setUnderWay] = useState<{ value: RiderReviewValue } | null>(null);

  // Either side can be ahead: `base` after a conflict, `view` after the page has read again. With
  // base 2 and view 1 it is `base`; once the page has 3, it is `view`.
  const newest = base.revision > view.revision ? base : view;
  const onRecord = fieldIn(newest, key);
  const editable = onRecord?.editable ?? false;
  const { value, errors: found, message } = reviewEdit(field, entry, newest.phone);

  // The value was saved, but the user switched to another app before the answer came. The page has read the review
  // since then.
  const hasArrived =
    underWay !== null &&
    !action.loading &&
    newest.revision > base.revision &&
    [underWay.value, onRecord?.value ?? null].every((known) => isSameReviewValue(known, value));
  // An effect event sees the latest `newest` and `onSaved` without being a dependency, so a new
  // callback from the parent does not report the save again. If the rider has typed something else
  // since sending, the draft no longer matches and the dialog stays open.
  const finish = useEffectEvent(() => onSaved(newest));
  useEffect(() => {
    if (hasArrived) finish();
  }, [hasArrived]);

  const submit = async () => {
    if (!isSameSession() || !editable || action.isRunning()) return;
    // Set even when nothing is wrong, which removes the errors of an earlier press.
    setErrors(found);
    if (message) {
      await action.run('notice', (_, isCurrent) => showQueuedAlert('Kiểm tra thông tin', message, { isCurrent }));
      return;
    }
    // Skipped while a value is under way: if B may have been saved over A, typing A again still
    // has to reach the server, although `base` says A.
    if (!underWay && isSameReviewValue(value, fieldIn(base, key)?.value ?? null)) return onClose();

    // Recorded before the request starts, so that it survives when no answer comes.
    setUnderWay({ value });
    try {
      const saved = await action.run('submit', (signal, isCurrent) =>
        riderReviewService.submit(base, key, value, signal, () => isCurrent() && isSameSession()),
      );
      // A run that ends without a result leaves `underWay` set, which lets a later `view` confirm
      // the save.
      if (!saved || !isSameSession()) return;
      // Cleared before the callback, or the newer `view` that follows could report the same save a
      // second time.
      setUnderWay(null);
      onSaved(saved.value);
    } catch (error) {
      if (isSameSession()) fail(error);
    }
  };

  // A conflict's review becomes the base only if it is not behind what is already known. The draft
  // stays, so the next press deliberately replaces the newer value.
  const fail = (error: unknown) => {
    const isNewer = error instanceof RiderReviewConflictError && isNotOlder(error.view, newest);
    if (isNewer) setBase(error.view);
    if (isNewer || isFinal(error)) setUnderWay(null);
    setRefusal(isNewer ? error.message : (extractFieldErrors(error)[key] ?? null));
    const { title, message } = profileUpdateFailure(error, 'Chưa lưu được thông tin');
    showAlert(title, message);
  };

  // Errors and refusal describe the previous text. `underWay` stays, because typing does not
  // settle what the server has saved.
  const change = (next: ReviewEntry) => {
    setEntry(next);
    setErrors({});
    setRefusal(null);
  };

  return { entry, errors, refusal, busy: action.loading, editable, change, submit };
}

/**
 * Equality counts: with base 1 and view 2, a conflict that reports revision 2 must still move the
 * base. Revisions of different users are not comparable.
 */
const isNotOlder = (view: ProfileReviewView, than: ProfileReviewView) =>
  view.userId === than.userId && view.revision >= than.revision;

/**
 * After a 429 the value stays under way, so the next press is not taken for an unchanged entry.
 */
const isFinal = (error: unknown) => wasRefused(error) && answerStatus(error) !== 429;
