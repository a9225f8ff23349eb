import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { TopupRequest, WalletAccount } from '../walletRecords';
import { forgetTopupForm, keepTopupForm, readTopupForm, type TopupForm } from './keptTopupForm';
import { isWaiting } from './topupFiling';
import { firstTopupAmount, normalizeTopupContent, parseTopupAmount } from './topupRules';
import type { ShownTopupForm } from './topupState';

const EMPTY_FORM: TopupForm = { amountInput: null, payForAnother: false, customContent: '' };
const NO_REQUESTS: TopupRequest[] = [];

/**
 * What a driver wants to transfer. They go to their bank's app for it, and phones may end ours meanwhile: until it is filed
 * it waits on the phone, or they would file another amount than they have paid. It also outlasts the review of another one.
 */
export function useTopupForm(driverId: string, wallet: WalletAccount | null) {
  const requests = wallet?.requests ?? NO_REQUESTS;
  const [chosen, setChosen] = useState<TopupForm | null>(null); // until the phone has said what it holds
  const { amountInput, ...recipient } = chosen ?? EMPTY_FORM;
  const form: ShownTopupForm = { ...recipient, amountInput: amountInput ?? String(firstTopupAmount(wallet)) };
  const isFiledAs = (request: TopupRequest) => isSameTopup(form, formOf(request, driverId));
  const isFiled = requests.some((request) => isWaiting(request) && isFiledAs(request));

  useEffect(() => {
    let isCurrent = true;
    void readTopupForm(driverId).then((kept) => isCurrent && setChosen(kept ?? EMPTY_FORM));
    return () => {
      isCurrent = false;
    };
  }, [driverId]);

  useEffect(() => {
    if (isFiled) forgetTopupForm();
    else if (chosen && chosen !== EMPTY_FORM) keepTopupForm(driverId, chosen);
  }, [driverId, chosen, isFiled]);

  // Once it is paid in, the next transfer may be as large again, but it is for the driver themselves.
  const waitingId = useRef<string | null>(null);
  const beginAnew = useEffectEvent((ended: TopupRequest) => {
    if (isFiledAs(ended)) setChosen((before) => before && { ...before, payForAnother: false, customContent: '' });
  });
  useEffect(() => {
    const ended = requests.find(({ id }) => id === waitingId.current);
    waitingId.current = requests.find(isWaiting)?.id ?? null;
    if (ended?.status === 'APPROVED') beginAnew(ended);
  }, [requests]);

  const change = (fields: Partial<TopupForm>) => setChosen((before) => ({ ...(before ?? EMPTY_FORM), ...fields }));
  return { form, isRead: chosen !== null, change };
}

/** What the form was like when this request was filed. */
export const formOf = ({ amount, actorId, note }: TopupRequest, driverId: string): ShownTopupForm => ({
  amountInput: Number.isFinite(amount) ? String(amount) : '',
  payForAnother: actorId !== driverId,
  customContent: note,
});

const isSameTopup = (one: ShownTopupForm, other: ShownTopupForm): boolean =>
  parseTopupAmount(one.amountInput) === parseTopupAmount(other.amountInput) &&
  one.payForAnother === other.payForAnother &&
  (!one.payForAnother || normalizeTopupContent(one.customContent) === normalizeTopupContent(other.customContent));
