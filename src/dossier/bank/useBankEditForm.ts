/*
 * Keeps the driver's entries in a store that lives as long as the component, and returns them as
 * they may be shown. Typed text and new photos go through `enter`, which replaces the form and
 * then renews the messages of the fields concerned. The stored form keeps entries of locked
 * fields, while the returned draft and photo show the stored values there.
 */
import { useState } from 'react';
import { createStore, useStore } from 'zustand';
import { createFormMessages } from '../edit/dossierFormMessages';
import { useDossierPhoto } from '../edit/useDossierPhoto';
import { DRIVER_BANK_QR_REVIEW_KEY } from '../fields/fieldKeys';
import type { BankAccountDraft } from './bankAccountDraft';
import {
  type BankForm,
  bankEntries,
  bankFormErrors,
  bankFormFields,
  bankRules,
  changedBankKeys,
  lockedBankFields,
  resumeBankForm,
  shownBankForm,
} from './bankForm';

/** The state of the bank account form: the driver's entries, and the messages about them. */
export function useBankEditForm(begin: () => BankForm) {
  // `begin` runs once, for the first render. A different `begin` later does not restart the form.
  const [store] = useState(() => createStore(begin));
  const form = useStore(store);
  const shown = shownBankForm(form);
  const [messages] = useState(() => createFormMessages(store, bankRules));
  const { error, fieldErrors } = useStore(messages.store);

  const enter = (change: Partial<BankForm>, keys: string[]) => {
    // The newest state is read from the store, because `form` is that of the last render and may
    // be older when a photo arrives.
    const next = { ...store.getState(), ...change };
    store.setState(next, true);
    messages.checkAgain((said) => {
      const current = bankFormErrors(next);
      // A key without an error gets undefined, which clears its former message. Messages of fields
      // not named in `keys` stay as they were.
      return { ...said, ...Object.fromEntries(keys.map((key) => [key, current[key]])) };
    });
  };

  const photo = useDossierPhoto({
    subject: `bank:${form.view?.applicationId ?? JSON.stringify(form.initial)}`,
    fields: bankFormFields(form),
    // A function rather than a value, so that the entries are read at the time they are needed.
    entries: () => bankEntries(store.getState()),
    resume: (entries, isUnchanged) => store.setState(resumeBankForm(store.getState(), entries, isUnchanged), true),
    put: ({ fieldKey }, file) => enter({ qr: { value: file, display: file } }, [fieldKey]),
  });

  return {
    store,
    draft: shown.draft,
    qr: shown.qr,
    locked: lockedBankFields(form),
    hasChanges: changedBankKeys(shown).length > 0,
    messages,
    error,
    fieldErrors,

    change(change: Partial<BankAccountDraft>) {
      const { view, draft, qr } = store.getState();
      // Without a dossier the operator can compare the account only with the photo. So a change of the account removes
      // the photo, and the driver takes it again.
      enter({ draft: { ...draft, ...change }, qr: view ? qr : null }, Object.keys(change));
    },

    isPicking: photo.place !== null,
    async pick() {
      try {
        await photo.take({ fieldKey: DRIVER_BANK_QR_REVIEW_KEY, index: 0 });
      } catch (failure) {
        // The failure ends here as a message, so callers of `pick` need not catch it.
        messages.showFailure(failure, 'Chưa chọn được ảnh QR.');
      }
    },
    removeQr: () => enter({ qr: null }, []),
  };
}
