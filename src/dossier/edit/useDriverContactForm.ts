import { useState } from 'react';
import { createStore, useStore } from 'zustand';
import { useAuthStore } from '@/core/session/authStore';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { DRIVER_CONTACT_KEYS } from '../fields/fieldKeys';
import { type DriverContact, validateDriverContact } from '../rules/driverContact';
import {
  changedContactKeys,
  checkedContactChanges,
  contactChanges,
  contactRefusals,
  type DriverContactForm,
  lockedContactKeys,
  mayChangeContact,
  moveContactForm,
  shownContactForm,
  startContactForm,
} from '../rules/driverContactForm';
import type { FormRules } from '../rules/formRules';
import { createFormMessages } from './dossierFormMessages';
import { useDossierSending } from './useDossierSending';

const contactRules: FormRules<DriverContactForm> = {
  fieldKeys: () => [...DRIVER_CONTACT_KEYS],
  mayChange: mayChangeContact,
  changedKeys: changedContactKeys,
  shown: shownContactForm,
  moveOnto: moveContactForm,
  changes: (form) => checkedContactChanges(form, registrationPhone()),
};

interface Options {
  /** The screen's current dossier. */
  view: DriverOnboardingView;
  supplementOnly: boolean;
  onSubmitted: (view: DriverOnboardingView) => void;
  onReloaded: (view: DriverOnboardingView) => void;
}

/** The state of the emergency contact form. If both fields are emptied, the contact is removed. */
export function useDriverContactForm({ view, supplementOnly, onSubmitted, onReloaded }: Options) {
  const [store] = useState(() => createStore(() => startContactForm(view, supplementOnly)));
  const [messages] = useState(() => createFormMessages(store, contactRules));
  const form = shownContactForm(useStore(store));
  const { error, fieldErrors } = useStore(messages.store);
  const { busy, isSending, hasOpenSubmission, send } = useDossierSending(store, contactRules, messages, {
    view,
    failure: 'Chưa gửi được thông tin người liên hệ.',
    onReloaded,
    onSubmitted,
  });

  const locked = lockedContactKeys(form);
  const canSend = hasOpenSubmission || contactChanges(form).length > 0;
  return {
    draft: form.draft,
    locked,
    busy: busy !== null,
    canSend,
    hasDraftChanges: changedContactKeys(form).length > 0,
    error,
    clearError: messages.clearError,
    fieldErrors: { ...contactRefusals(form), ...fieldErrors },

    change(part: Partial<DriverContact>): void {
      if (isSending()) return;
      const { draft } = store.getState();
      const next = { ...draft, ...part };
      for (const key of locked) next[key] = draft[key];
      store.setState({ draft: next });
      messages.checkAgain((shown) => {
        const isRight = Object.keys(shown).length === 0; // errors appear only after a press
        return isRight ? shown : validateDriverContact(shownContactForm(store.getState()).draft, registrationPhone());
      });
    },
    async save(): Promise<void> {
      if (busy || !canSend) return;
      messages.clear();
      await send();
    },
  };
}

/** The contact must be somebody else. */
const registrationPhone = () => useAuthStore.getState().profile?.phone;
