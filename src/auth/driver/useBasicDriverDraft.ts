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

/** The form's draft, kept on the phone with every change; null until it is read. */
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
    // An invite link opened later must find when the code was last set, even after a crash.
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

/** Takes the code of an invite link that is opened beside the form, unless the user has set a code since. */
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
