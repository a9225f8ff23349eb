import { create } from 'zustand';
import { registerOutgoingClearer } from '@/core/api/memoryReadCache';

/**
 * Drafts on the pages of one kind, by the subject of each page. A draft outlives its page: if the user leaves before
 * their text has arrived, they find it again.
 */
export function createDrafts<Draft extends object>(empty: Draft) {
  const useDrafts = create<Record<string, Draft>>(() => ({}));
  registerOutgoingClearer(() => useDrafts.setState({}, true));
  const read = (subject: string) => useDrafts.getState()[subject] ?? empty;

  return {
    useDraft: (subject: string): Draft => useDrafts((drafts) => drafts[subject] ?? empty),
    change: (subject: string, change: Partial<Draft>) =>
      useDrafts.setState({ [subject]: { ...read(subject), ...change } }),
    /** The sent draft has arrived: `next` replaces it, unless the user has changed it since. */
    arrived(subject: string, sent: Draft, next = empty) {
      if (read(subject) === sent) useDrafts.setState({ [subject]: next });
    },
  };
}
