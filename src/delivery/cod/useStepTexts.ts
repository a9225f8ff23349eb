import { useState } from 'react';
import type { CodStepKind } from '../model/codRecords';
import type { CodStepTexts } from '../model/codStepInput';

interface Entries extends CodStepTexts {
  /** The step whose errors are shown. */
  flagged: CodStepKind | null;
}

const BLANK: Entries = { amount: '', reason: '', flagged: null };

/**
 * What the driver types about a step with money. The texts are cleared when a step is prepared, and again when it is
 * over.
 */
export function useStepTexts(pendingId: string | undefined) {
  const [entered, setEntered] = useState({ of: pendingId, ...BLANK });
  if (entered.of !== pendingId) setEntered({ of: pendingId, ...BLANK });
  const enter = (change: Partial<Entries>) => setEntered((before) => ({ ...before, ...change }));
  return { ...entered, enter };
}

export type StepTexts = ReturnType<typeof useStepTexts>;
