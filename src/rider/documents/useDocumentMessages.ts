import { useState } from 'react';
import { type FieldErrors, formValidationMessage } from '@/core/text/validators';
import type { FormScrollRequest } from '@/ui/forms/KeyboardForm';
import { type DocumentsDraft, documentFields } from './documentsDraft';

/** What is wrong with the fields: said once in a popup, and at each of them. */
export function useDocumentMessages(focusKeys: readonly string[]) {
  const [errors, setErrors] = useState<FieldErrors>({});
  const [message, setMessage] = useState('');
  const [scrollRequest, setScrollRequest] = useState<FormScrollRequest | undefined>(() =>
    focusKeys.length ? { target: documentAnchor(focusKeys[0]), requestId: 0 } : undefined,
  );

  return {
    errors,
    message,
    clearMessage: () => setMessage(''),
    say: setMessage,
    scrollRequest,

    show(found: FieldErrors, draft: DocumentsDraft) {
      const first = documentFields(draft).find(({ key }) => found[key]);
      setErrors(found);
      setMessage(formValidationMessage(found));
      if (first) {
        setScrollRequest((last) => ({ target: documentAnchor(first.key), requestId: (last?.requestId ?? 0) + 1 }));
      }
    },

    /** Without keys: all of them. */
    clear(keys?: readonly string[]) {
      setErrors((shown) =>
        Object.fromEntries(keys ? Object.entries(shown).filter(([key]) => !keys.includes(key)) : []),
      );
      if (!keys) setMessage('');
    },
  };
}

const BANK_INPUTS = ['bankName', 'bankAccount', 'bankAccountHolder'];

/** The place of a field in the form: the inputs of a bank account stand together. */
const documentAnchor = (key: string): string => (BANK_INPUTS.includes(key) ? 'bank' : key);
