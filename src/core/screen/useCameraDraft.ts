import { useEffect, useEffectEvent } from 'react';
import { useAuthStore } from '../session/authStore';
import { takeCameraDraft } from './cameraDraft';

/**
 * For a form that opens the camera. If the phone has ended the app behind the camera, `resume` gets the form's entries
 * back. `subject` is null until the form is open. Returns the subject for the form's drafts, which includes the
 * account.
 */
export function useCameraDraft<Entries extends object>(
  subject: string | null,
  resume: (entries: Entries) => void,
): string {
  const accountId = useAuthStore(({ profile }) => profile?.id);
  const ownSubject = `${accountId}:${subject}`;
  const isOpen = subject !== null;
  const resumeNow = useEffectEvent(resume);

  useEffect(() => {
    if (!isOpen) return;
    let isOver = false;
    void takeCameraDraft<Entries>(ownSubject).then((entries) => {
      if (entries && !isOver) resumeNow(entries);
    });
    return () => {
      isOver = true;
    };
  }, [isOpen, ownSubject]);

  return ownSubject;
}
