import { useState } from 'react';
import { type FieldErrors, formValidationMessage } from '@/core/text/validators';
import type { FormScrollRequest } from '@/ui/forms/KeyboardForm';
import { type DocumentsDraft, documentFields } from './documentsDraft';

/** The errors of the fields: shown once in a popup, and at each field. */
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

    /** Without keys, clears all of them. */
    clear(keys?: readonly string[]) {
      setErrors((shown) =>
        Object.fromEntries(keys ? Object.entries(shown).filter(([key]) => !keys.includes(key)) : []),
      );
      if (!keys) setMessage('');
    },
  };
}

const BANK_INPUTS = ['bankName', 'bankAccount', 'bankAccountHolder'];

/** Where to scroll for a field. The inputs of a bank account share one place. */
const documentAnchor = (key: string): string => (BANK_INPUTS.includes(key) ? 'bank' : key);
