import type { UserRole } from '@/core/config/appVariant';
import { validators } from '@/core/text/validators';
import { vietnamPhoneFromNational } from '@/core/text/vietnamPhone';
import { normalizeContact, type PendingContactChange } from './contactChangeRules';
import type { ContactFieldState } from './contactFieldState';
import type { ContactKind } from './contactVerificationService';

interface ContactEntries {
  role: UserRole;
  kind: ContactKind;
  state: ContactFieldState;
  /** Where the proof for a new number lies on the server. */
  proofUrl?: string;
  /** Whether a new number has to come with a photo. */
  needsProof?: boolean;
}

interface ContactEditorView {
  /** "loading": nothing has come from the server yet. */
  step: 'loading' | 'form' | 'code';
  /** What the user has entered, as it would be sent. */
  value: string;
  /** The value is complete and differs from what the server has. */
  canSend: boolean;
  /** Why the value cannot be sent yet. Shown below the field after a press on "send". */
  fault: string | null;
  /** The photo that is sent with a new number. */
  proofUrl?: string;
  /** The server already has the photo for this number, so the user needs no new one. */
  isProofKnown?: boolean;
  /** An operator is checking this number. */
  isInReview?: boolean;
}

/** What the editor of a phone number or e-mail address shows and allows. */
export function contactEditorView(entries: ContactEntries): ContactEditorView {
  const { role, kind, state } = entries;
  const value = normalizeContact(kind, state.draft);
  const step = isCodeStep(state) ? 'code' : state.loaded ? 'form' : 'loading';
  if (kind === 'phone') return { step, value, ...phoneView(value, entries) };
  if (value) return { step, value, canSend: isNewValue(value, entries), fault: validators.email(value) };
  return role === 'driver'
    ? { step, value, canSend: true, fault: validators.email(value) } // drivers need an address
    : { step, value, canSend: Boolean(state.current || state.unverifiedEmail), fault: null }; // riders need none
}

function phoneView(value: string, entries: ContactEntries): Omit<ContactEditorView, 'step' | 'value'> {
  const { needsProof = true } = entries;
  const { phase, pending } = entries.state;
  const asked = phase !== 'rejected' && isFor(value, 'phone', pending) ? pending : null;
  const knownProof = asked?.subscriberInfoProofUrl;
  const proofUrl = knownProof ?? entries.proofUrl;
  return {
    canSend: vietnamPhoneFromNational(value) !== null && isNewValue(value, entries),
    fault: needsProof && !proofUrl ? 'Vui lòng bổ sung ảnh thông tin thuê bao.' : null,
    proofUrl,
    isProofKnown: Boolean(knownProof),
    isInReview: phase === 'pending' && Boolean(asked?.isInReview),
  };
}

const isCodeStep = ({ phase, pending }: ContactFieldState) =>
  phase === 'verifying' || phase === 'uncertain' || (phase === 'pending' && !pending?.isInReview);

const isFor = (value: string, kind: ContactKind, change: PendingContactChange | null) =>
  change !== null && value === normalizeContact(kind, change.target);

/**
 * False for the account's own value. Also false for one that was refused or is being checked, unless it comes with
 * another photo.
 */
function isNewValue(value: string, { kind, state, proofUrl }: ContactEntries): boolean {
  const { phase, current, pending } = state;
  if (value === normalizeContact(kind, current)) return false;
  if (phase === 'expired' || !isFor(value, kind, pending)) return true;
  return Boolean(proofUrl) && proofUrl !== pending?.subscriberInfoProofUrl;
}
