import { useEffect, useState } from 'react';
import { forgetTopupForm, keepTopupForm, readTopupForm, type TopupForm } from './keptTopupForm';

const EMPTY_FORM: TopupForm = { amountInput: null, payForAnother: false, customContent: '' };

/**
 * What a driver wants to transfer. They go to their bank's app for it, and phones may end ours meanwhile: until it `isFiled`
 * it waits on the phone, or they would file another amount than they have paid.
 */
export function useTopupForm(driverId: string, isFiled: boolean) {
  const [form, setForm] = useState<TopupForm | null>(null); // until the phone has said what it holds

  useEffect(() => {
    let isCurrent = true;
    void readTopupForm(driverId).then((kept) => isCurrent && setForm(kept ?? EMPTY_FORM));
    return () => {
      isCurrent = false;
    };
  }, [driverId]);

  useEffect(() => {
    if (isFiled) forgetTopupForm();
    else if (form && form !== EMPTY_FORM) keepTopupForm(driverId, form);
  }, [driverId, form, isFiled]);

  // The next transfer may be as large again, but it is for the driver themselves.
  useEffect(() => {
    if (isFiled) setForm((before) => before && { ...before, payForAnother: false, customContent: '' });
  }, [isFiled]);

  const change = (fields: Partial<TopupForm>) => setForm((before) => ({ ...(before ?? EMPTY_FORM), ...fields }));
  return { form: form ?? EMPTY_FORM, isRead: form !== null, change };
}
