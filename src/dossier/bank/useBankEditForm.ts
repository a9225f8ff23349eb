import { useState } from 'react';
import { createStore, useStore } from 'zustand';
import { REVIEW_MOVED_ON } from '@/account/review/profileUpdate';
import { extractFormError } from '@/core/api/apiErrors';
import { type FieldErrors, formValidationMessage } from '@/core/text/validators';
import { useDossierPhoto } from '../edit/useDossierPhoto';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { DRIVER_BANK_QR_REVIEW_KEY } from '../fields/fieldKeys';
import { driverDossierResponseErrors } from '../rules/dossierResponseErrors';
import type { BankAccountDraft } from './bankAccountDraft';
import {
  type BankForm,
  bankEntries,
  bankFormErrors,
  bankFormFields,
  changedBankKeys,
  isEntryClosed,
  lockedBankFields,
  moveBankForm,
  resumeBankForm,
  shownBankForm,
} from './bankForm';

interface Messages {
  /** For a popup. */
  error: string | null;
  /** By the keys of the dossier's fields. */
  fieldErrors: FieldErrors;
}

/** What the driver enters into the form of their bank account, and what the form has to say to them. */
export function useBankEditForm(begin: () => BankForm) {
  const [store] = useState(() => createStore(begin));
  const form = useStore(store);
  const shown = shownBankForm(form);
  const [messages, setMessages] = useState<Messages>({ error: null, fieldErrors: {} });

  const enter = (change: Partial<BankForm>, keys: string[]) => {
    const next = { ...store.getState(), ...change };
    store.setState(next, true);
    setMessages(({ fieldErrors }) => {
      if (!Object.keys(fieldErrors).length) return { error: null, fieldErrors };
      const current = bankFormErrors(next);
      const checked = keys.map((key) => [key, current[key]]);
      return { error: null, fieldErrors: { ...fieldErrors, ...Object.fromEntries(checked) } };
    });
  };

  const photo = useDossierPhoto({
    subject: `bank:${form.view?.applicationId ?? JSON.stringify(form.initial)}`,
    fields: bankFormFields(form),
    entries: () => bankEntries(store.getState()),
    resume: (entries, isUnchanged) => store.setState(resumeBankForm(store.getState(), entries, isUnchanged), true),
    put: ({ fieldKey }, file) => enter({ qr: { value: file, display: file } }, [fieldKey]),
  });

  const showFailure = (failure: unknown, fallback: string) => {
    const fieldErrors = driverDossierResponseErrors(failure, store.getState().view?.fields);
    setMessages(({ error }) => ({
      // What the form has said since the press, of a closed field, is the reason.
      error: fieldErrors ? formValidationMessage(fieldErrors) : extractFormError(failure, error ?? fallback),
      fieldErrors: fieldErrors ?? {},
    }));
  };

  return {
    store,
    draft: shown.draft,
    qr: shown.qr,
    locked: lockedBankFields(form),
    hasChanges: changedBankKeys(shown).length > 0,
    ...messages,
    /** Whether the form is fit to be sent; if not, it says why. */
    check(): boolean {
      const fieldErrors = bankFormErrors(store.getState());
      setMessages({ error: formValidationMessage(fieldErrors) || null, fieldErrors });
      return Object.keys(fieldErrors).length === 0;
    },
    clearError: () => setMessages(({ fieldErrors }) => ({ error: null, fieldErrors })),
    showFailure,

    /** Lets the entries rest on another reading of the dossier. True: that closes a field with an entry, and the form says so. */
    moveOnto(view: DriverOnboardingView): boolean {
      const before = store.getState();
      const next = moveBankForm(before, view);
      store.setState(next, true);
      const hasClosedEntry = isEntryClosed(before, next);
      if (hasClosedEntry) setMessages({ error: REVIEW_MOVED_ON, fieldErrors: {} });
      return hasClosedEntry;
    },

    change(change: Partial<BankAccountDraft>) {
      const { view, draft, qr } = store.getState();
      // Without a dossier the operator has only the photo to compare with: it is taken once the account is entered.
      enter({ draft: { ...draft, ...change }, qr: view ? qr : null }, Object.keys(change));
    },

    isPicking: photo.place !== null,
    async pick() {
      try {
        await photo.take({ fieldKey: DRIVER_BANK_QR_REVIEW_KEY, index: 0 });
      } catch (failure) {
        showFailure(failure, 'Chưa chọn được ảnh QR.');
      }
    },
    removeQr: () => enter({ qr: null }, []),

    noteUploaded(file: string, path: string) {
      const { qr } = store.getState();
      if (qr?.value === file) store.setState({ qr: { ...qr, value: path } });
    },
  };
}
