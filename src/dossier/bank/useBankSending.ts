import { type RefObject, useRef } from 'react';
import { useLastingAction } from '@/core/screen/useLastingAction';
import { uploadDossierPhoto } from '../edit/dossierSending';
import { useDossierSending } from '../edit/useDossierSending';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { DRIVER_BANK_QR_REVIEW_KEY } from '../fields/fieldKeys';
import { bankAccountDraft } from './bankAccountDraft';
import { requestBankChange } from './bankChangeRequest';
import { bankFormChanges, bankRules, requireValidBankForm } from './bankForm';
import type { useBankEditForm } from './useBankEditForm';

type Form = ReturnType<typeof useBankEditForm>;

export interface BankSending {
  isSending: boolean;
  /** There is something to send, or the outcome of an earlier send is unknown. */
  canSend: boolean;
  save(): Promise<void>;
  /** True after a successful send: the driver may leave without a question. */
  isSubmitted: RefObject<boolean>;
}

const FAILURE = 'Chưa gửi được yêu cầu cập nhật.';

interface ReviewOptions {
  /** The screen's current dossier. */
  view: DriverOnboardingView;
  onReloaded(view: DriverOnboardingView): void;
  onSubmitted(view: DriverOnboardingView): void;
}

/** Sends the account as changes of the driver's dossier. */
export function useBankReview({ store, messages }: Form, { onSubmitted, ...options }: ReviewOptions): BankSending {
  const isSubmitted = useRef(false);
  const { busy, hasOpenSubmission, send } = useDossierSending(store, bankRules, messages, {
    ...options,
    failure: FAILURE,
    section: 'bank',
    onSubmitted(saved) {
      isSubmitted.current = true;
      onSubmitted(saved);
    },
  });

  return {
    isSending: busy !== null,
    canSend: hasOpenSubmission || bankFormChanges(store.getState()).length > 0,
    isSubmitted,
    async save() {
      messages.clear();
      await send();
    },
  };
}

/** Asks an operator to change the account of a driver who has no dossier. */
export function useBankRequest({ store, messages, hasChanges }: Form, onSubmitted: () => void): BankSending {
  const isSubmitted = useRef(false);
  const { busy, run } = useLastingAction<'save', true>({
    failure: FAILURE,
    onDone() {
      isSubmitted.current = true;
      onSubmitted();
    },
    onFailed: (error) => messages.showFailure(error, FAILURE),
  });

  const request = async (): Promise<true> => {
    const form = store.getState();
    requireValidBankForm(form);
    const photo = form.qr?.value ?? '';
    const path = await uploadDossierPhoto(DRIVER_BANK_QR_REVIEW_KEY, photo);
    store.setState((now) => bankRules.noteUploaded?.(now, photo, path) ?? now);
    await requestBankChange(bankAccountDraft(form.draft), path);
    return true;
  };

  return {
    isSending: busy !== null,
    canSend: hasChanges,
    isSubmitted,
    async save() {
      messages.clear();
      await run('save', request);
    },
  };
}
