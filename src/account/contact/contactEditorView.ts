import type { UserRole } from '@/core/config/appVariant';
import { validators } from '@/core/text/validators';
import { vietnamPhoneFromNational } from '@/core/text/vietnamPhone';
import { normalizeContact } from './contactChangeRules';
import type { ContactFieldState } from './contactFieldFlow';
import type { ContactKind } from './contactVerificationService';

interface ContactEntries {
  role: UserRole;
  kind: ContactKind;
  state: ContactFieldState;
  /** Where the proof for a new number lies on the server. */
  proofUrl?: string;
}

export interface ContactEditorView {
  /** "loading": nothing has come from the server yet. */
  step: 'loading' | 'form' | 'code';
  /** What the user has entered, as it would be sent. */
  value: string;
  /** It is complete, and something new. */
  canSend: boolean;
  /** What the user reads under the field in place of sending it. */
  fault: string | null;
}

/** What the editor of a phone number or e-mail address shows and allows. */
export function contactEditorView({ role, kind, state, proofUrl }: ContactEntries): ContactEditorView {
  const value = normalizeContact(kind, state.draft);
  const step = isCodeStep(state) ? 'code' : state.loaded ? 'form' : 'loading';
  if (kind === 'phone') {
    const fault = proofUrl ? null : 'Vui lòng bổ sung ảnh thông tin thuê bao.';
    return {
      step,
      value,
      canSend: vietnamPhoneFromNational(value) !== null && isNews(value, kind, state, proofUrl),
      fault,
    };
  }
  if (value) return { step, value, canSend: isNews(value, kind, state), fault: validators.email(value) };
  return role === 'driver'
    ? { step, value, canSend: true, fault: validators.email(value) } // drivers need an address
    : { step, value, canSend: Boolean(state.current || state.unverifiedEmail), fault: null }; // riders remove theirs
}

const isCodeStep = ({ phase }: ContactFieldState) =>
  phase === 'pending' || phase === 'verifying' || phase === 'uncertain';

/** Neither what the account has already, nor once more what was refused. */
function isNews(value: string, kind: ContactKind, state: ContactFieldState, proofUrl?: string): boolean {
  const { phase, current, pending } = state;
  if (value === normalizeContact(kind, current)) return false;
  if (phase !== 'rejected' || !pending) return true;
  const hasNewProof = Boolean(proofUrl) && proofUrl !== pending.subscriberInfoProofUrl;
  return hasNewProof || value !== normalizeContact(kind, pending.target);
}
