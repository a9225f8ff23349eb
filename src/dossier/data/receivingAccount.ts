import { type BankAccountDraft, bankAccountDraft } from '../bank/bankAccountDraft';
import type { DossierChange, DossierValue, DriverOnboardingView } from '../fields/dossierRecords';
import {
  DRIVER_BANK_IDENTITY_REVIEW_KEYS,
  DRIVER_BANK_QR_REVIEW_KEY,
  isDriverBankReviewKey,
} from '../fields/fieldKeys';

/** The bank account that the dossier holds. */
export function receivingAccountDraft({ fields }: DriverOnboardingView): BankAccountDraft {
  const textOf = (key: string) => {
    const value = fields.find((field) => field.key === key)?.value;
    return typeof value === 'string' ? value : '';
  };
  return bankAccountDraft(Object.fromEntries(DRIVER_BANK_IDENTITY_REVIEW_KEYS.map((key) => [key, textOf(key)])));
}

/**
 * The changes that a bank account form sends: changed fields, and refused ones. `qrPath`: the stored photo of the QR
 * code.
 */
export function receivingAccountCorrections(
  { fields }: DriverOnboardingView,
  draft: BankAccountDraft,
  qrPath?: string | null,
): DossierChange[] {
  return fields.flatMap(({ key, editable, status, fingerprint, value: stored }) => {
    if (!isDriverBankReviewKey(key) || !editable) return [];
    const photos = qrPath ? [qrPath] : [];
    const value = key === DRIVER_BANK_QR_REVIEW_KEY ? photos : draft[key as keyof BankAccountDraft];
    return status === 'REJECTED' || !isSame(value, stored) ? [{ fieldKey: key, fingerprint, value }] : [];
  });
}

const isSame = (value: DossierValue, stored: DossierValue) => JSON.stringify(value) === JSON.stringify(stored);
