import { useRef, useState } from 'react';
import { extractApiError } from '@/core/api/apiErrors';
import { runNetworkAction } from '@/core/network/networkAction';
import { type PermissionActionScope, usePermissionAction } from '@/core/permissions/permissionAction';
import { useCameraDraft } from '@/core/screen/useCameraDraft';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { showAlert } from '@/platform/alert';
import { privateImageSource } from '@/ui/images/mediaSources';
import { interruptedKycPhoto, launchKycCamera } from '@/ui/photos/photoCapture';
import { profileService } from '@/wallet/profileService';
import { profileUpdateFailure } from '../review/profileUpdate';
import { fieldIn, type ProfileReviewView } from '../review/riderReviewModel';
import { riderIdentityService, riderReviewService } from '../review/riderReviewService';
import { useRiderReview } from '../review/useRiderReview';

/** What the rider wants in place of the avatar: a photo just taken, or none (null). */
interface AvatarDraft {
  uri: string | null;
}

interface Options {
  /** The dialog is shown. */
  isOpen: boolean;
  onSaveStart: () => void;
  /** Called with the account as the session now holds it. */
  onSaved: (profile: UserProfile) => void;
}

/**
 * Changes the rider's avatar: takes a photo and sends it. Others see it once an operator has approved it. To be called
 * by the screen, not by the dialog, which comes and goes.
 */
export function useProfileAvatarEditor({ isOpen, onSaveStart, onSaved }: Options) {
  const review = useRiderReview();
  const token = useAuthStore((state) => state.token);
  const begin = usePermissionAction(); // taking a photo leads to another app
  const [draft, setDraft] = useState<AvatarDraft | null>(null);
  const [busy, setBusy] = useState<'picking' | 'saving' | null>(null);
  const isBusy = useRef(false);
  const upload = useRef<{ draft: AvatarDraft; token: string | null; path: string }>(null);

  const { view } = review;
  const reviewField = view && avatarIn(view);
  const editable = reviewField?.editable ?? false;

  const run = async (kind: 'picking' | 'saving', task: (scope: PermissionActionScope) => Promise<void>) => {
    const scope = isBusy.current ? null : begin();
    if (!scope?.shouldContinue()) return;
    isBusy.current = true;
    setBusy(kind);
    await task(scope).finally(() => {
      isBusy.current = false;
      setBusy(null);
    });
  };

  const takePhoto = async (launch: typeof launchKycCamera, { signal, shouldContinue }: PermissionActionScope) => {
    try {
      const photo = await launch({ signal, shouldContinue, purpose: 'profile', draft: { subject, entries: {} } });
      if (photo && shouldContinue()) setDraft({ uri: photo.uri });
    } catch (error) {
      if (shouldContinue()) showAlert('Không mở được camera', extractApiError(error, 'Vui lòng thử lại.'));
    }
  };

  const subject = useCameraDraft(isOpen ? 'avatar' : null, () => {
    void run('picking', (scope) => takePhoto(interruptedKycPhoto, scope));
  });

  const send = async (wanted: AvatarDraft, { signal, shouldContinue }: PermissionActionScope) => {
    if (!view || !editable) throw new Error('The avatar cannot be changed now.');
    const path = wanted.uri && (await uploadOnce(wanted, wanted.uri, signal));
    return riderReviewService.submit(view, 'avatar', path, signal, shouldContinue);
  };

  /** A second try does not upload the photo again. */
  const uploadOnce = async (wanted: AvatarDraft, uri: string, signal: AbortSignal) => {
    const done = upload.current;
    if (done?.draft === wanted && done.token === token) return done.path;
    const path = await riderIdentityService.uploadImage(uri, signal);
    upload.current = { draft: wanted, token, path };
    return path;
  };

  const saveDraft = (wanted: AvatarDraft) => async (scope: PermissionActionScope) => {
    const { signal, shouldContinue } = scope;
    onSaveStart();
    try {
      const newer = await runNetworkAction(signal, () => send(wanted, scope));
      if (!shouldContinue()) return;
      review.replace(newer);
      profileService.invalidateProfile();
      const profile = takeApprovedAvatar(newer);
      if (profile) onSaved(profile);
      setDraft(null);
    } catch (error) {
      if (!shouldContinue()) return;
      const { title, message } = profileUpdateFailure(error, 'Chưa lưu được ảnh');
      showAlert(title, message);
    }
  };

  const setDraftUnlessBusy = (next: AvatarDraft | null) => {
    if (!isBusy.current) setDraft(next);
  };

  return {
    draft,
    picking: busy === 'picking',
    saving: busy === 'saving',
    /** Whether the server accepts another avatar now. */
    editable,
    reviewView: view,
    reviewField,
    /** The picture that was sent last, also while it waits for an operator. */
    previewSource: reviewField?.imageUrl ? privateImageSource(token, reviewField.imageUrl) : null,
    /** Set if the avatar's review could not be read and nothing is known of it. */
    loadError:
      !view && review.failed ? { message: review.error, loading: review.loading, onRetry: review.refresh } : null,

    edit: () => void (editable && run('picking', (scope) => takePhoto(launchKycCamera, scope))),
    remove: () => setDraftUnlessBusy({ uri: null }),
    cancel: () => setDraftUnlessBusy(null),
    save: () => void (draft && run('saving', saveDraft(draft))),
  };
}

export type ProfileAvatarEditor = ReturnType<typeof useProfileAvatarEditor>;

/**
 * Returns the profile with the approved picture. A new one is not shown, even to the account itself, before it is
 * approved.
 */
function takeApprovedAvatar(view: ProfileReviewView): UserProfile | null {
  const { profile, syncProfile } = useAuthStore.getState();
  if (!profile) return null;
  const approved = avatarIn(view)?.approvedValue;
  const { id, role } = profile;
  // Not awaited, because the storage may be slow.
  void syncProfile({ id, role, avatar: typeof approved === 'string' ? approved : null });
  return useAuthStore.getState().profile;
}

const avatarIn = (view: ProfileReviewView) => fieldIn(view, 'avatar');
