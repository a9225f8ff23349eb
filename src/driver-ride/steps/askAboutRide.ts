import { showQueuedAlert } from '@/core/popups/queuedAlert';
import type { OpenedRide } from '../screen/openedRide';

interface Question {
  title: string;
  question: string;
  no: string;
  yes: string;
  /** Whether the ride is still as the question supposes. */
  isCurrent: () => boolean;
  onYes: () => void;
}

/** Asks before a step that the driver may regret. If the ride changes in the meantime, the question closes by itself. */
export async function askAboutRide(opened: OpenedRide, { title, question, no, yes, isCurrent, onYes }: Question) {
  const outdated = new AbortController();
  const isWanted = () => opened.isCurrentRideRoute() && !opened.get().exit && isCurrent();
  const stopWatching = opened.store.subscribe(() => isWanted() || outdated.abort());
  await showQueuedAlert(title, question, {
    isCurrent: isWanted,
    dismissOn: outdated.signal,
    buttons: [
      { text: no, style: 'cancel' },
      { text: yes, style: 'destructive', onPress: () => isWanted() && onYes() },
    ],
  });
  stopWatching();
}
