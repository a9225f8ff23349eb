import { type RefObject, useRef } from 'react';
import { useLastingAction } from '@/core/screen/useLastingAction';
import { type FormEntries, uploadDossierPhoto } from '../edit/dossierSending';
import { useDossierSending } from '../edit/useDossierSending';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { DRIVER_BANK_QR_REVIEW_KEY } from '../fields/fieldKeys';
import { bankAccountDraft } from './bankAccountDraft';
import { requestBankChange } from './bankChangeRequest';
import { bankFormChanges, changedBankKeys, requireValidBankForm, shownBankForm } from './bankForm';
import type { useBankEditForm } from './useBankEditForm';

type Form = ReturnType<typeof useBankEditForm>;

export interface BankSending {
  isSending: boolean;
  /** There is something to send, or an earlier send to settle. */
  canSend: boolean;
  save(): Promise<void>;
  /** The way out is free. */
  isSubmitted: RefObject<boolean>;
}

const FAILURE = 'Chưa gửi được yêu cầu cập nhật.';

interface ReviewOptions {
  /** As the screen has it. */
  view: DriverOnboardingView;
  onReloaded(view: DriverOnboardingView): void;
  onSubmitted(view: DriverOnboardingView): void;
}

/** Sends the account as changes of the driver's dossier. */
export function useBankReview(form: Form, options: ReviewOptions): BankSending {
  const { store, showFailure } = form;
  const isSubmitted = useRef(false);
  const entries: FormEntries = {
    base: () => store.getState().view ?? options.view,
    moveOnto: form.moveOnto,
    changedKeys: () => changedBankKeys(shownBankForm(store.getState())),
    changes() {
      requireValidBankForm(store.getState());
      return bankFormChanges(store.getState());
    },
    noteUploaded: form.noteUploaded,
    section: 'bank',
  };

  const { busy, hasOpenSubmission, send } = useDossierSending(entries, {
    view: options.view,
    failure: FAILURE,
    onReloaded: options.onReloaded,
    onSaved(saved) {
      isSubmitted.current = true;
      options.onSubmitted(saved);
    },
    onFailed: (error) => showFailure(error, FAILURE),
  });

  return {
    isSending: busy !== null,
    canSend: hasOpenSubmission || bankFormChanges(store.getState()).length > 0,
    isSubmitted,
    async save() {
      const isValid = form.check();
      if (isValid || hasOpenSubmission) await send(); // an earlier send may have been all that there was to do
    },
  };
}

/** Asks an operator to change the account of a driver who has no dossier. */
export function useBankRequest(form: Form, onSubmitted: () => void): BankSending {
  const { store, showFailure } = form;
  const isSubmitted = useRef(false);
  const { busy, run } = useLastingAction<'save', true>({
    failure: FAILURE,
    onDone() {
      isSubmitted.current = true;
      onSubmitted();
    },
    onFailed: (error) => showFailure(error, FAILURE),
  });

  const request = async (): Promise<true> => {
    const { draft, qr } = store.getState();
    const photo = qr?.value ?? '';
    const path = await uploadDossierPhoto(DRIVER_BANK_QR_REVIEW_KEY, photo);
    form.noteUploaded(photo, path);
    await requestBankChange(bankAccountDraft(draft), path);
    return true;
  };

  return {
    isSending: busy !== null,
    canSend: form.hasChanges,
    isSubmitted,
    async save() {
      if (form.check()) await run('save', request);
    },
  };
}
