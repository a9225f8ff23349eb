import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import { isSignedIn } from '@/core/session/authStore';
import { getAuthSessionRevision } from '@/core/session/sessionRevision';
import { clearRegistrationPhoneProof } from '@/core/signIn/registrationPhoneProofs';
import { riderDisplayNameError } from '@/core/text/riderDisplayName';
import { type FieldErrors, validateRegistrationFields } from '@/core/text/validators';
import { editedContactPhone, isValidAuthPhone } from '@/core/text/vietnamPhone';
import { onHardwareBack } from '@/platform/hardwareBack';
import { useLatest } from '@/platform/useLatest';
import { normalizeReferralCodeInput } from '@/wallet/invite/inviteCodes';
import { latestRegistrationReferralLink, subscribeRegistrationReferralLink } from '@/wallet/invite/pendingReferral';
import type { AuthNavigation } from '../authNavigation';
import {
  deleteRegistrationDraft,
  draftKeyOf,
  queueRegistrationDraftSave,
  saveRegistrationDraft,
} from '../registration/registrationDrafts';
import { useRegistrationFormFocus } from '../registration/useRegistrationFormFocus';
import { useTurningBack } from '../waysBack';
import { type RiderForm, registrationDraft, restoreRiderForm } from './riderApplicationDraft';

/** The fields from top to bottom. Their anchors in the form have the same names. */
const FIELDS = ['phone', 'applicantName', 'email', 'referralCode', 'acceptedLegal'] as const;
export type RiderField = (typeof FIELDS)[number];

const EMPTY: Omit<RiderForm, 'phone'> = { applicantName: '', email: '', referralCode: '', acceptedLegal: false };
const CONSENT_MISSING = 'Vui lòng đồng ý với điều khoản để đăng ký.';

interface RiderApplicationForm {
  navigation: AuthNavigation;
  /** The number that the form was opened for; it may be missing. */
  routePhone: string;
  /** The form is being sent and cannot be changed. */
  isLocked: boolean;
}

/** The sign-up form of a rider: its fields, their errors, and the draft that survives a restart of the app. */
export function useRiderApplicationForm({ navigation, routePhone, isLocked }: RiderApplicationForm) {
  const draftKey = draftKeyOf('rider', routePhone);
  const [values, setValues] = useState<RiderForm>({ ...EMPTY, phone: routePhone });
  const [isReady, setReady] = useState(false);
  const [errors, setErrors] = useState<FieldErrors>({});
  const [submittedReferralPhone, setSubmittedReferralPhone] = useState<string>();
  const { scrollRequest, focusRegistrationField } = useRegistrationFormFocus();
  const latest = useLatest({ values, isLocked });

  useEffect(() => {
    const stop = new AbortController();
    const revision = getAuthSessionRevision();
    const isCurrent = () => navigation.isFocused() && !isSignedIn() && getAuthSessionRevision() === revision;
    void restoreRiderForm(draftKey, routePhone, stop.signal, isCurrent).then((restored) => {
      if (stop.signal.aborted) return;
      setValues(restored.form);
      setSubmittedReferralPhone(restored.submittedReferralPhone);
      setReady(true);
    });
    return () => stop.abort();
  }, [navigation, draftKey, routePhone]);

  useEffect(() => {
    if (isReady) queueRegistrationDraftSave(draftKey, registrationDraft(values));
  }, [isReady, draftKey, values]);

  const change = useCallback((part: Partial<RiderForm>, error?: string | null) => {
    const changed = Object.keys(part).map((field) => [field, error ?? undefined]);
    setValues((before) => ({ ...before, ...part }));
    setErrors((before) => ({ ...before, ...Object.fromEntries(changed) }));
  }, []);

  /**
   * If an invite link is opened while the form is shown, its code is taken over, unless the user has typed one later.
   */
  const link = useSyncExternalStore(subscribeRegistrationReferralLink, latestRegistrationReferralLink);
  const takesLinks = isReady && !isLocked && submittedReferralPhone !== values.phone;
  useEffect(() => {
    const isNewer = link && link.linkOpenedAt > (latest.current.values.referralEditedAt ?? 0);
    if (!takesLinks || !link?.code || !isNewer) return;
    change({ referralCode: normalizeReferralCodeInput(link.code), referralEditedAt: link.linkOpenedAt });
  }, [link, takesLinks, change, latest]);

  const giveUp = useCallback(() => {
    clearRegistrationPhoneProof('rider', latest.current.values.phone.trim());
    deleteRegistrationDraft(draftKey).catch(() => {});
  }, [draftKey, latest]);
  useTurningBack(navigation, giveUp);

  const returnToPhoneEntry = useCallback(() => {
    if (latest.current.isLocked) return;
    if (navigation.canGoBack()) return navigation.goBack();
    giveUp();
    navigation.replace('RegistrationPhone', { phone: latest.current.values.phone });
  }, [navigation, giveUp, latest]);

  useEffect(
    () =>
      onHardwareBack(() => {
        if (!navigation.isFocused() || navigation.canGoBack()) return false;
        returnToPhoneEntry();
        return true;
      }),
    [navigation, returnToPhoneEntry],
  );

  const focusField = (field: RiderField) => focusRegistrationField(`field:${field}`);

  return {
    draftKey,
    values,
    errors,
    isReady,
    isPhoneFixed: isValidAuthPhone(routePhone),
    scrollRequest,
    focusField,
    returnToPhoneEntry,

    changePhone: (text: string) => change({ phone: editedContactPhone(values.phone, text) }),
    changeName: (applicantName: string) => change({ applicantName }, riderDisplayNameError(applicantName)),
    changeEmail: (email: string) => change({ email }),
    changeReferralCode(referralCode: string) {
      const part = { referralCode, referralEditedAt: Date.now() };
      change(part);
      saveRegistrationDraft(draftKey, registrationDraft({ ...values, ...part })).catch(() => {});
    },
    toggleConsent: () => change({ acceptedLegal: !values.acceptedLegal }),

    /** Shows the errors of the fields. False if there are any. */
    check(): boolean {
      const { phone, applicantName, email, acceptedLegal } = values;
      const found: FieldErrors = validateRegistrationFields({ phone, applicantName, email });
      found.applicantName = riderDisplayNameError(applicantName) ?? undefined;
      found.acceptedLegal = acceptedLegal ? undefined : CONSENT_MISSING;
      setErrors(found);
      const first = FIELDS.find((field) => found[field]);
      if (first) focusField(first);
      return !first;
    },

    /** Shows why the server has refused a field. */
    refuse(field: RiderField, error: string) {
      setErrors((before) => ({ ...before, [field]: error }));
      focusField(field);
    },

    /** Replaces the typed code by the server's spelling. */
    spellReferralCode: (referralCode: string) => setValues((before) => ({ ...before, referralCode })),
    /**
     * The code that was sent with a registration for this number is not replaced by a link. Undefined once the code was
     * refused.
     */
    keepReferralFor: setSubmittedReferralPhone,
  };
}

export type RiderApplicationFormState = ReturnType<typeof useRiderApplicationForm>;
