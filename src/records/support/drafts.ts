import { create } from 'zustand';
import { registerOutgoingClearer } from '@/core/api/memoryReadCache';

/**
 * What the user writes on the pages of one kind, by what each page is about. It outlives the page: whoever leaves before
 * their text has arrived finds it again.
 */
export function createDrafts<Draft extends object>(empty: Draft) {
  const useDrafts = create<Record<string, Draft>>(() => ({}));
  registerOutgoingClearer(() => useDrafts.setState({}, true));
  const read = (subject: string) => useDrafts.getState()[subject] ?? empty;

  return {
    useDraft: (subject: string): Draft => useDrafts((drafts) => drafts[subject] ?? empty),
    change: (subject: string, change: Partial<Draft>) =>
      useDrafts.setState({ [subject]: { ...read(subject), ...change } }),
    /** It has arrived, and `next` takes its place. What was written since stays. */
    arrived(subject: string, sent: Draft, next = empty) {
      if (read(subject) === sent) useDrafts.setState({ [subject]: next });
    },
  };
}
