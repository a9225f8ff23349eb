/*
 * Turns the editor's pending change into the props of `ContactOtpEntry`: its deadlines become
 * seconds that count down, and a missing change or the phase 'uncertain' becomes `recovering`.
 * Typed text, the button below the code and leaving go back to the editor, which owns the code and
 * the request.
 */
import { useSecondsUntil } from '@/auth/code/useSecondsUntil';
import { ContactOtpEntry } from './ContactOtpEntry';
import type { ContactKind } from './contactVerificationService';
import type { useContactEditor } from './useContactEditor';

interface ContactCodeStepProps {
  editor: ReturnType<typeof useContactEditor>;
  kind: ContactKind;
}

/** The page where the user enters the code for their new phone number or e-mail address. */
export function ContactCodeStep({ editor, kind }: ContactCodeStepProps) {
  const { busy, phase, pending, target } = editor.state;
  const remainingSeconds = useSecondsUntil(pending?.expiresAt ?? 0);
  const retrySeconds = useSecondsUntil(pending?.retryAt ?? 0);
  // During a review no code exists yet, so the entry gets 0 remaining seconds instead of the
  // request's own deadline.
  const hasCode = pending !== null && !pending.isInReview;
  return (
    <ContactOtpEntry
      kind={kind}
      target={target}
      code={editor.code}
      busy={busy}
      disabled={remainingSeconds === 0}
      recovering={phase === 'uncertain' || !pending}
      hasCode={hasCode}
      remainingSeconds={hasCode ? remainingSeconds : 0}
      retrySeconds={retrySeconds}
      lockSeconds={editor.lockSeconds}
      allowBackWhileBusy
      onBack={editor.leave}
      onChangeCode={(text) => void editor.typeCode(text)}
      onReset={editor.askAgain}
    />
  );
}
