import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { TopupRequest, WalletAccount } from '../walletRecords';
import { forgetTopupAmount, keepTopupAmount, readTopupAmount } from './keptTopupAmount';
import { isWaiting } from './topupFiling';
import { firstTopupAmount, normalizeTopupContent, parseTopupAmount } from './topupRules';
import type { TopupForm } from './topupState';

interface ChosenTopup extends Omit<TopupForm, 'amountInput'> {
  /** Null: the driver has not chosen yet. */
  amountInput: string | null;
}

const OWN_WALLET = { payForAnother: false, customContent: '' };
const NO_REQUESTS: TopupRequest[] = [];

/**
 * What a driver wants to transfer. They go to their bank's app for it, and phones may end ours meanwhile: until it is filed
 * the amount waits on the phone, or they would file another one than they have paid. It also outlasts the review of another
 * top-up. The other driver whom they wanted to pay does not wait: days later, they would pay them by mistake.
 */
export function useTopupForm(driverId: string, wallet: WalletAccount | null) {
  const requests = wallet?.requests ?? NO_REQUESTS;
  const [chosen, setChosen] = useState<ChosenTopup | null>(null); // until the phone has said what it holds
  const amountInput = chosen?.amountInput ?? null;
  const form = { ...OWN_WALLET, ...chosen, amountInput: amountInput ?? String(firstTopupAmount(wallet)) };
  const isFiledAs = (request: TopupRequest) => isSameTopup(form, formOf(request, driverId));
  const isFiled = requests.some((request) => isWaiting(request) && isFiledAs(request));

  useEffect(() => {
    let isCurrent = true;
    void readTopupAmount(driverId).then((kept) => isCurrent && setChosen({ ...OWN_WALLET, amountInput: kept }));
    return () => {
      isCurrent = false;
    };
  }, [driverId]);

  useEffect(() => {
    if (isFiled) forgetTopupAmount();
    else if (amountInput !== null) keepTopupAmount(driverId, amountInput);
  }, [driverId, amountInput, isFiled]);

  // Once it is paid in, the next transfer may be as large again, but it is for the driver themselves.
  const waitingId = useRef<string | null>(null);
  const beginAnew = useEffectEvent((ended: TopupRequest) => {
    if (isFiledAs(ended)) setChosen((before) => before && { ...before, ...OWN_WALLET });
  });
  useEffect(() => {
    const ended = requests.find(({ id }) => id === waitingId.current);
    waitingId.current = requests.find(isWaiting)?.id ?? null;
    if (ended?.status === 'APPROVED') beginAnew(ended);
  }, [requests]);

  const change = (fields: Partial<TopupForm>) => setChosen((before) => before && { ...before, ...fields });
  return { form, isRead: chosen !== null, change };
}

/** What the form was like when this request was filed. */
export const formOf = ({ amount, actorId, note }: TopupRequest, driverId: string): TopupForm => ({
  amountInput: Number.isFinite(amount) ? String(amount) : '',
  payForAnother: actorId !== driverId,
  customContent: note,
});

const isSameTopup = (one: TopupForm, other: TopupForm): boolean =>
  parseTopupAmount(one.amountInput) === parseTopupAmount(other.amountInput) &&
  one.payForAnother === other.payForAnother &&
  (!one.payForAnother || normalizeTopupContent(one.customContent) === normalizeTopupContent(other.customContent));
