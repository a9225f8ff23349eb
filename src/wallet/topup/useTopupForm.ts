import { useEffect, useRef, useState } from 'react';
import type { TopupRequest } from '../walletRecords';
import { forgetTopupForm, keepTopupForm, readTopupForm, type TopupForm } from './keptTopupForm';

const EMPTY_FORM: TopupForm = { amountInput: null, payForAnother: false, customContent: '' };

const isWaiting = ({ status }: TopupRequest) => status === 'PENDING';

/**
 * What a driver wants to transfer. They go to their bank's app for it, and phones may end ours meanwhile: until it is filed
 * it waits on the phone, or they would file another amount than they have paid.
 */
export function useTopupForm(driverId: string, requests: readonly TopupRequest[]) {
  const isFiled = requests.some(isWaiting);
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

  // Once it is paid in, the next transfer may be as large again, but it is for the driver themselves.
  const filedId = useRef<string | null>(null);
  useEffect(() => {
    const ended = requests.find(({ id }) => id === filedId.current);
    filedId.current = requests.find(isWaiting)?.id ?? null;
    if (ended?.status !== 'APPROVED') return;
    setForm((before) => before && { ...before, payForAnother: false, customContent: '' });
  }, [requests]);

  const change = (fields: Partial<TopupForm>) => setForm((before) => ({ ...(before ?? EMPTY_FORM), ...fields }));
  return { form: form ?? EMPTY_FORM, isRead: form !== null, change };
}
