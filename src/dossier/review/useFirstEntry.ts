import { useState } from 'react';
import type { DriverOnboardingView } from '../fields/dossierRecords';

/**
 * Whether a section of the dossier still waits for its first entry, and shows a form for that in place of its review. Another
 * device may complete the section meanwhile: the form stays for as long as it holds something unsent, and until the driver has
 * read why it goes (`setUnsent`).
 * `isCurrent`: the dossier has been read, and is not being read again.
 */
export function useFirstEntry(view: DriverOnboardingView | null, sectionId: string | undefined, isCurrent: boolean) {
  const [isOpen, setOpen] = useState<boolean | null>(null); // null: not known yet
  const [isUnsent, setUnsent] = useState(false);
  const state = sectionId ? firstEntryState(view, sectionId) : undefined;

  if (isOpen === null && view?.initialDossierSections) setOpen(state === 'entry');
  if (isOpen && state !== 'entry' && !isUnsent && isCurrent) setOpen(false); // for good
  return { isOpen: isOpen === true, setUnsent, isSent: state === 'pending' };
}

const firstEntryState = (view: DriverOnboardingView | null, sectionId: string) =>
  view && view.source !== 'legacy' ? view.initialDossierSections?.[sectionId] : undefined;
