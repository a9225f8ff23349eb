import { useMemo, useState } from 'react';
import { createStore, useStore } from 'zustand';
import { useAuthStore } from '@/core/session/authStore';
import { useLatest } from '@/platform/useLatest';
import { driverDossierGroupOf } from '../fields/dossierGroups';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import {
  dossierEntries,
  resumeDossierForm,
  sectionRules,
  shownDossierForm,
  startDossierForm,
} from '../rules/dossierForm';
import { formPhotoPlace, putFormPhoto, removeFormPhoto, typeIntoForm } from '../rules/dossierFormEdits';
import {
  changedFormKeys,
  type DossierForm,
  formSubmissionKeys,
  hasNewIdNumber,
  shownFormFields,
} from '../rules/dossierFormFields';
import { validateDossierForm } from '../rules/dossierFormValidation';
import { createFormMessages } from './dossierFormMessages';
import { useDossierPhoto } from './useDossierPhoto';
import { useSectionSending } from './useSectionSending';

interface DossierFormOptions {
  /** "section": all fields of a section of the registration. */
  scope?: 'field' | 'section';
  /** The driver may change only what an operator has refused. */
  resubmitOnly?: boolean;
}

/**
 * The state of the form for one field or one section of the dossier. If the dossier changes, the entries are kept.
 * `onSubmitted` is called after a successful send, `onReloaded` with each dossier that the form has read. Another
 * account, application, field or section needs another form: give it a `key`.
 */
export function useDriverDossierForm(
  view: DriverOnboardingView,
  fields: readonly DossierField[],
  onSubmitted: (view: DriverOnboardingView) => void,
  onReloaded = onSubmitted,
  { scope = 'field', resubmitOnly = false }: DossierFormOptions = {},
) {
  const token = useAuthStore((state) => state.token);
  const [groupId] = useState(() => driverDossierGroupOf(fields[0]));
  const [store] = useState(() =>
    createStore<DossierForm>(() => startDossierForm(view, fields, { scope, resubmitOnly })),
  );
  const [messages] = useState(() => createFormMessages(store, sectionRules));
  const form = shownDossierForm(useStore(store));
  const { error, fieldErrors, scrollRequest } = useStore(messages.store);
  const actions = useSectionSending(store, messages, { view, onSubmitted, onReloaded });
  const [change] = useState(() => (next: DossierForm, key: string) => {
    if (next === store.getState()) return;
    store.setState(next, true);
    const entered = shownDossierForm(next);
    messages.checkAgain(() => validateDossierForm(entered, [...changedFormKeys(entered), key]));
  });
  const photo = useDossierPhoto({
    subject: `${view.applicationId}:${groupId}`,
    fields: form.fields,
    entries: () => dossierEntries(store.getState()),
    resume: (entries, isUnchanged) => store.setState(resumeDossierForm(store.getState(), entries, isUnchanged), true),
    put: ({ fieldKey, index, replacesAll }, file) =>
      change(putFormPhoto(store.getState(), fieldKey, file, index, replacesAll), fieldKey),
  });

  const latest = useLatest({ isSending: actions.isSending, isTakingPhoto: photo.isTaking, takePhoto: photo.take });
  const [edits] = useState(() => {
    const isLocked = () => latest.current.isSending() || latest.current.isTakingPhoto();
    return {
      /** Dates as their field gives them: DD/MM/YYYY. */
      updateValue({ key }: DossierField, text: string): void {
        if (!isLocked()) change(typeIntoForm(store.getState(), key, text), key);
      },
      removePhoto({ key }: DossierField, index: number): void {
        if (!isLocked()) change(removeFormPhoto(store.getState(), key, index), key);
      },
      /** Without an index the photo takes the first free place; with `replacesAll` it begins a new set. */
      async capture({ key }: DossierField, slotIndex?: number, replacesAll = false): Promise<void> {
        const index = isLocked() ? null : formPhotoPlace(store.getState(), key, slotIndex, replacesAll);
        if (index === null) return;
        messages.clearError();
        try {
          await latest.current.takePhoto({ fieldKey: key, index, replacesAll });
        } catch (failure) {
          messages.showFailure(failure, 'Chưa chọn được ảnh.');
        }
      },
    };
  });

  // Typing into one field must not create new objects for the others, because all photos would be rendered again.
  const isNumberNew = hasNewIdNumber(form);
  const ownership = form.draft.values.vehicleDocumentStatus;
  // biome-ignore lint/correctness/useExhaustiveDependencies: nothing else of the form changes the shown fields
  const shown = useMemo(() => shownFormFields(form), [form.fields, isNumberNew, ownership]);

  const changedKeys = changedFormKeys(form);
  const submissionCount = formSubmissionKeys(form).length || (actions.hasOpenSubmission ? 1 : 0);
  const isLocked = actions.busy !== null || photo.place !== null || actions.emailVerification !== null;
  return {
    token,
    groupId,
    draft: form.draft,
    /** In their order. Each stays the same object until it changes, like the photos of the draft and the functions below. */
    shown,
    ...edits,

    busy: actions.busy,
    /** Shown in place of the form, while the driver verifies a new e-mail address. */
    emailVerification: actions.emailVerification,
    pickingImage: photo.place !== null,
    pickingPhoto: photo.place,
    /** The fields cannot be edited now. */
    locked: isLocked,

    changedKeys,
    changedCount: changedKeys.length,
    submissionCount,
    hasDraftChanges: changedKeys.some((key) => form.touched.includes(key)),
    baselineRevision: form.view.revision,

    error,
    clearError: messages.clearError,
    fieldErrors,
    scrollRequest,

    save: async () => {
      if (!isLocked && submissionCount > 0) await actions.save();
    },
  };
}
