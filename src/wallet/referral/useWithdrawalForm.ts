import { useEffect, useRef, useState } from 'react';
import { digitsOf } from '@/core/text/typedNumbers';
import { profileService } from '../profileService';
import type { WithdrawalFields } from './withdrawalForm';

const EMPTY: WithdrawalFields = { amount: '', bankName: '', bankAccount: '', bankAccountHolder: '' };
const LONGEST_AMOUNT = 10;

/**
 * The fields of a withdrawal. It begins with the bank details of the account's profile, unless the user is faster. Whoever
 * clears them means to enter others: were they filled in again, a new account number would be appended to the old one.
 */
export function useWithdrawalForm() {
  const [fields, setFields] = useState(EMPTY);
  const isBankTouched = useRef(false);

  useEffect(() => {
    let isOpen = true;
    profileService.getPrivateProfile().then(
      ({ bankName, bankAccount, bankAccountHolder, legalName }) => {
        if (!isOpen || isBankTouched.current) return;
        setFields(({ amount }) => ({
          amount,
          bankName: bankName ?? '',
          bankAccount: digitsOf(bankAccount ?? ''),
          bankAccountHolder: bankAccountHolder || legalName || '',
        }));
      },
      () => {}, // they enter them
    );
    return () => {
      isOpen = false;
    };
  }, []);

  const change = (field: keyof WithdrawalFields) => (text: string) => {
    if (field !== 'amount') isBankTouched.current = true;
    setFields((before) => ({ ...before, [field]: field === 'amount' ? text.slice(0, LONGEST_AMOUNT) : text }));
  };
  return { fields, change };
}
