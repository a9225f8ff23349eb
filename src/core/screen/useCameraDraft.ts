import { useEffect, useEffectEvent } from 'react';
import { useAuthStore } from '../session/authStore';
import { takeCameraDraft } from './cameraDraft';

/**
 * For what opens the camera: `resume` gets the entries back when the phone has ended the app behind it. Answers the subject for
 * its drafts, which are this account's alone. Null: nothing is open yet that could take them.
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
