import { useEffect, useState } from 'react';
import { profileService } from '../profileService';
import type { WithdrawalFields } from './withdrawalForm';

const EMPTY: WithdrawalFields = { amount: '', bankName: '', bankAccount: '', bankAccountHolder: '' };
const LONGEST_AMOUNT = 10;

/** The fields of a withdrawal. While no bank detail is entered, those of the account's profile are filled in. */
export function useWithdrawalForm(isOpen: boolean) {
  const [fields, setFields] = useState(EMPTY);
  const isWithoutBank = !fields.bankName && !fields.bankAccount && !fields.bankAccountHolder;

  useEffect(() => {
    if (!isOpen || !isWithoutBank) return;
    let isWanted = true;
    profileService.getPrivateProfile().then(
      ({ bankName, bankAccount, bankAccountHolder, legalName }) => {
        if (!isWanted) return;
        setFields((before) => ({
          ...before,
          bankName: bankName ?? '',
          bankAccount: digitsOf(bankAccount ?? ''),
          bankAccountHolder: bankAccountHolder || legalName || '',
        }));
      },
      () => {}, // they enter them
    );
    return () => {
      isWanted = false;
    };
  }, [isOpen, isWithoutBank]);

  const change = (field: keyof WithdrawalFields) => (text: string) =>
    setFields((before) => ({ ...before, [field]: READERS[field]?.(text) ?? text }));
  return { fields, change };
}

const digitsOf = (text: string) => text.replace(/[^0-9]/g, '');

/** Numbers are pasted with dots and spaces. */
const READERS: Partial<Record<keyof WithdrawalFields, (text: string) => string>> = {
  amount: (text) => digitsOf(text).slice(0, LONGEST_AMOUNT),
  bankAccount: digitsOf,
};
