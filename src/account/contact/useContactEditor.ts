import { useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { sixDigits } from '@/auth/code/PinCodeInput';
import { useOtpRequestCooldown } from '@/auth/code/useOtpRequestCooldown';
import { useSecondsUntil } from '@/auth/code/useSecondsUntil';
import type { UserRole } from '@/core/config/appVariant';
import { useScreenVisible } from '@/core/screen/useScreenVisible';
import { useAuthStore } from '@/core/session/authStore';
import { otpRequestKey } from '@/core/signIn/otpRequests';
import { editedNationalInput, PHONE_INPUT_MAX_LENGTH, vietnamPhoneNationalInput } from '@/core/text/vietnamPhone';
import { codeResetControl } from './codeWaits';
import { normalizeContact } from './contactChangeRules';
import { contactEditorView } from './contactEditorView';
import type { ContactFieldState } from './contactFieldState';
import { getContactFieldFlow } from './contactFields';
import type { ContactKind } from './contactVerificationService';
import { useContactReloads } from './useContactReloads';
import { useContactSubscriberProof } from './useContactSubscriberProof';

/**
 * What the pages that change a phone number or e-mail address show and do, from typing the value to entering the code.
 */
export function useContactEditor(role: UserRole, kind: ContactKind, onBack: () => void, { needsProof = true } = {}) {
  const flow = useContactFieldFlow(role, kind);
  const latest = useSyncExternalStore(flow.subscribe, flow.getState);
  const [sentForm, setSentForm] = useState<ContactFieldState | null>(null); // the form stays on screen until the request has ended
  const state = sentForm && (latest.busy || latest.phase === 'pending') ? sentForm : latest;
  const proof = useContactSubscriberProof(role, normalizeContact(kind, state.draft));
  const view = contactEditorView({ role, kind, state, proofUrl: proof.photo?.url, needsProof });
  const lockSeconds = useSecondsUntil(state.lockUntil);
  const cooldown = useCodeCooldown(role, kind);
  const retrySeconds = !state.busy && view.canSend && view.value ? cooldown : 0; // removing an address needs no code
  const [hasTriedToSend, setTriedToSend] = useState(false);
  const [code, setCode] = useState('');
  const isCodeSent = useRef(false);
  const sentEmail = useRef<string | null>(null);

  useEffect(() => flow.beginEditing(), [flow]);
  useContactReloads(flow);

  const hasLeft = useRef(false);
  const leave = () => {
    if (hasLeft.current) return;
    hasLeft.current = true;
    onBack();
  };
  const isSeen = useScreenVisible();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new state may be the last one
  useEffect(() => {
    // Reads the state again, because `beginEditing` may have changed it since `latest`.
    if (isSeen && isDone(flow.getState(), sentEmail.current)) leave();
  }, [flow, latest, isSeen]);

  const send = () => {
    if (flow.getState().busy || proof.step || !view.canSend) return;
    setTriedToSend(true);
    if (view.fault) return;
    if (kind === 'email') sentEmail.current = view.value;
    setCode(''); // clears the digits of the previous code
    setSentForm({ ...flow.getState(), busy: true, error: null });
    void flow.request(view.value, view.proofUrl).then(() => {
      // If it is done, the editor closes with the form still shown.
      if (!isDone(flow.getState(), sentEmail.current)) setSentForm(null);
    });
  };
  /** Asks the server what became of the last step, or whether the code is still valid. */
  const askAgain = () => void flow.retry();

  return {
    state,
    view,
    proof,
    /** The text in the field. For a phone number, the digits after "+84". */
    shown: shownDraft(kind, state),
    /** Why the last press on "send" has sent nothing. Null again once the user types. */
    fault: hasTriedToSend ? view.fault : null,
    code,
    lockSeconds,
    leave,

    type(text: string) {
      if (flow.getState().busy) return;
      const draft = kind === 'phone' ? editedNationalInput(shownDraft(kind, flow.getState()), text) : text;
      if (normalizeContact(kind, draft) !== view.value) proof.remove(); // the photo belongs to one number
      setTriedToSend(false);
      flow.updateDraft(draft);
    },

    /** The button below the field. It says `label`, unless the first reading has failed or the user has to wait. */
    sendButton(label: string) {
      if (!state.loaded && state.error !== null) return { actionLabel: 'Thử lại', disabled: false, onSubmit: askAgain };
      const mustWait = lockSeconds > 0 || retrySeconds > 0;
      const waits = { hasCode: false, remainingSeconds: 0, retrySeconds, lockSeconds };
      return {
        actionLabel: mustWait ? codeResetControl(waits).label : label,
        disabled: view.step !== 'form' || !view.canSend || mustWait || proof.step !== null,
        onSubmit: send,
      };
    },

    async typeCode(text: string) {
      if (isCodeSent.current) return;
      const digits = sixDigits(text);
      setCode(digits);
      if (digits.length < 6) return;
      isCodeSent.current = true;
      await flow.verify(digits);
      isCodeSent.current = false;
      setCode('');
    },

    askAgain,

    async dismissRefusal() {
      await flow.dismiss();
      if (flow.getState().phase === 'editing') leave();
    },
  };
}

/** A complete number is shown without its leading "0", an incomplete one as it was typed: see `editedNationalInput`. */
const shownDraft = (kind: ContactKind, { draft }: ContactFieldState) =>
  kind === 'phone' && draft.length >= PHONE_INPUT_MAX_LENGTH ? vietnamPhoneNationalInput(draft) : draft;

/** Seconds until the account may ask for a code to another number or address. */
function useCodeCooldown(role: UserRole, kind: ContactKind): number {
  const accountId = useAuthStore((state) => state.profile?.id) ?? '';
  return useOtpRequestCooldown(otpRequestKey(kind === 'email' ? 'email' : 'phone-change', role, accountId));
}

/** The flow of the signed-in account. After a changed number it is the same one, although the session is new. */
function useContactFieldFlow(role: UserRole, kind: ContactKind) {
  const token = useAuthStore((state) => state.token);
  const accountId = useAuthStore((state) => state.profile?.id);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another account or session may have another flow
  return useMemo(() => getContactFieldFlow(role, kind), [role, kind, token, accountId]);
}

/**
 * Whether the editor can close: the value has changed, or the code for a new e-mail address was sent. The user enters
 * that code when they open the editor again.
 */
function isDone({ phase, busy, error, pending }: ContactFieldState, sentEmail: string | null): boolean {
  if (phase === 'applied') return true;
  return phase === 'pending' && !busy && !error && sentEmail !== null && pending?.target === sentEmail;
}
