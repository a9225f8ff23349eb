import { rowsIn } from '@/core/api/answerFields';
import { isRecord, isTrue, type Readers, readFields, requiredText } from '@/core/api/readFields';
import type { LegalAcceptance } from './LegalDocumentContent';
import type { LegalSection } from './texts/legalText';

const SECTION: Readers<LegalSection> = { heading: requiredText, body: requiredText };

const ACCEPTANCE: Readers<LegalAcceptance> = {
  title: requiredText,
  current: isTrue,
  acceptedAt: requiredText,
  sections: (value) => rowsIn(value, (section) => (isRecord(section) ? readFields(section, SECTION) : null)),
};

/** An accepted document as an account's record holds it; null when it is none. */
export const readLegalAcceptance = (value: unknown): LegalAcceptance | null =>
  isRecord(value) ? readFields(value, ACCEPTANCE) : null;
