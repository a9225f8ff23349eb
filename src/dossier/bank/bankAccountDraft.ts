import { type FieldErrors, validateFields } from '@/core/text/validators';

/** The bank account that receives money, as its form holds it. */
export interface BankAccountDraft {
  bankName: string;
  bankAccount: string;
  bankAccountHolder: string;
}

/** Takes the texts from any record that may have them. */
export const bankAccountDraft = (
  source?: { [Key in keyof BankAccountDraft]?: string | null } | null,
): BankAccountDraft => ({
  bankName: source?.bankName?.trim() ?? '',
  bankAccount: source?.bankAccount?.trim() ?? '',
  bankAccountHolder: source?.bankAccountHolder?.trim() ?? '',
});

/** The errors by field. */
export const validateBankAccountDraft = (draft: BankAccountDraft): FieldErrors => validateFields({ ...draft });
