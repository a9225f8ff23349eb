import { useEffect, useRef, useState } from 'react';
import { digitsOf } from '@/core/text/typedNumbers';
import { profileService } from '../profileService';
import type { WithdrawalFields } from './withdrawalForm';

const EMPTY: WithdrawalFields = { amount: '', bankName: '', bankAccount: '', bankAccountHolder: '' };
const LONGEST_AMOUNT = 10;

/**
 * The fields of a withdrawal. They are filled with the bank details from the profile, unless the user has begun to
 * type. If the user clears them, they stay empty: otherwise, users would append the new account number to the old.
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
      () => {}, // If the profile cannot be read, the user enters the bank details.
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
