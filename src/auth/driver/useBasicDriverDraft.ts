import { useEffect, useState, useSyncExternalStore } from 'react';
import { readDriverRegistrationAttempt } from '@/core/signIn/driverRegistrationAttempt';
import { normalizeReferralCodeInput } from '@/wallet/invite/inviteCodes';
import {
  latestRegistrationReferralLink,
  readRegistrationReferral,
  subscribeRegistrationReferralLink,
} from '@/wallet/invite/pendingReferral';
import {
  draftKeyOf,
  loadRegistrationDraft,
  queueRegistrationDraftSave,
  saveRegistrationDraft,
} from '../registration/registrationDrafts';
import { type BasicDriverDraft, restoreBasicDriverDraft } from './basicDriverDraft';

/** The draft of the form. Every change is stored on the phone. Null until the draft has been read. */
export function useBasicDriverDraft(phone: string) {
  const [draft, setDraft] = useState<BasicDriverDraft | null>(null);

  useEffect(() => {
    let hasLeft = false;
    restoreDraft(phone).then((restored) => {
      if (!hasLeft) setDraft(restored);
    });
    return () => {
      hasLeft = true;
    };
  }, [phone]);

  const change = (patch: Partial<BasicDriverDraft>) => {
    if (!draft) return;
    const changed = { ...draft, ...patch };
    setDraft(changed);
    // Stored at once, because an invite link that is opened later is compared with the time of this change, also after
    // a crash.
    if (patch.referralCode === undefined) queueRegistrationDraftSave(draftKeyOf('driver', phone), changed);
    else saveRegistrationDraft(draftKeyOf('driver', phone), changed).catch(() => {});
  };
  return { draft, change };
}

async function restoreDraft(phone: string): Promise<BasicDriverDraft> {
  const [stored, referral, attempt] = await Promise.all([
    loadRegistrationDraft(draftKeyOf('driver', phone)),
    readRegistrationReferral(phone).catch(() => null),
    readDriverRegistrationAttempt(phone).catch(() => null),
  ]);
  const draft = restoreBasicDriverDraft(stored, referral);
  if (attempt?.kind !== 'basic') return draft;
  return { ...draft, referralCode: attempt.application.referralCode ?? '' };
}

/**
 * Takes over the code of an invite link that is opened while the form is shown, unless the user has set a code since.
 */
export function useInviteLinkCode(
  draft: BasicDriverDraft | null,
  isLocked: boolean,
  take: (code: Pick<BasicDriverDraft, 'referralCode' | 'referralEditedAt'>) => void,
) {
  const link = useSyncExternalStore(subscribeRegistrationReferralLink, latestRegistrationReferralLink);
  const isNewer = draft !== null && (link?.linkOpenedAt ?? 0) > (draft.referralEditedAt ?? 0);

  useEffect(() => {
    if (!isLocked && isNewer && link?.code) {
      take({ referralCode: normalizeReferralCodeInput(link.code), referralEditedAt: link.linkOpenedAt });
    }
  });
}
