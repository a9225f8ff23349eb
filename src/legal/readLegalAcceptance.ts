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

/** Reads an accepted document from an account's record. Null if the value is not a record. */
export const readLegalAcceptance = (value: unknown): LegalAcceptance | null =>
  isRecord(value) ? readFields(value, ACCEPTANCE) : null;
