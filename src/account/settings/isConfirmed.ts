import { showQueuedAlert } from '@/core/popups/queuedAlert';

interface Question {
  title: string;
  text: string;
  no: string;
  yes: string;
}

/**
 * Asks before something that cannot be undone. False if the question was closed without an answer, or if `isCurrent` is
 * false by then.
 */
export async function isConfirmed({ title, text, no, yes }: Question, isCurrent: () => boolean): Promise<boolean> {
  let confirmed = false;
  const confirm = () => {
    confirmed = true;
  };
  const buttons = [
    { text: no, style: 'cancel' as const },
    { text: yes, style: 'destructive' as const, onPress: confirm },
  ];
  await showQueuedAlert(title, text, { buttons, cancelable: true, isCurrent });
  return confirmed && isCurrent();
}
