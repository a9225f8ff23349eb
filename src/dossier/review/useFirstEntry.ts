import { useState } from 'react';
import type { DriverOnboardingView } from '../fields/dossierRecords';

/**
 * Whether a section of the dossier is being filled in for the first time, so that a form replaces its review. If
 * another device completes the section, the form stays open while it has unsent entries or a message for the driver
 * (`setUnsent`).
 * `isCurrent`: the dossier has been read, and is not being read again.
 */
export function useFirstEntry(view: DriverOnboardingView | null, sectionId: string | undefined, isCurrent: boolean) {
  const [isOpen, setOpen] = useState<boolean | null>(null); // null: not known yet
  const [isUnsent, setUnsent] = useState(false);
  const state = sectionId ? firstEntryState(view, sectionId) : undefined;

  if (isOpen === null && view?.initialDossierSections) setOpen(state === 'entry');
  if (isOpen && state !== 'entry' && !isUnsent && isCurrent) setOpen(false); // it does not open again
  return { isOpen: isOpen === true, setUnsent, isSent: state === 'pending' };
}

const firstEntryState = (view: DriverOnboardingView | null, sectionId: string) =>
  view && view.source !== 'legacy' ? view.initialDossierSections?.[sectionId] : undefined;
