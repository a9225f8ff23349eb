import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { TopupRequest, WalletAccount } from '../walletRecords';
import { forgetTopupAmount, keepTopupAmount, readTopupAmount } from './keptTopupAmount';
import { isWaiting } from './topupFiling';
import { firstTopupAmount, normalizeTopupContent, parseTopupAmount } from './topupRules';
import type { TopupForm } from './topupState';

interface ChosenTopup extends Omit<TopupForm, 'amountInput'> {
  /** Null: the driver has not chosen an amount yet. */
  amountInput: string | null;
}

const OWN_WALLET = { payForAnother: false, customContent: '' };
const NO_REQUESTS: TopupRequest[] = [];

/**
 * The form of a top-up. Drivers leave for their bank's app, and the phone may end our app meanwhile. So the amount is
 * stored until it is filed: the driver would otherwise file another amount than they have paid. The amount also stays
 * while another top-up is reviewed. Another driver as recipient is not stored: days later, they would be paid by
 * mistake.
 */
export function useTopupForm(driverId: string, wallet: WalletAccount | null) {
  const requests = wallet?.requests ?? NO_REQUESTS;
  const [chosen, setChosen] = useState<ChosenTopup | null>(null); // Null until the stored amount has been read.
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

  // After a top-up is approved, the form keeps its amount for the next one, but goes back to the driver's own wallet.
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

/** The form as it was when this request was filed. */
export const formOf = ({ amount, actorId, note }: TopupRequest, driverId: string): TopupForm => ({
  amountInput: Number.isFinite(amount) ? String(amount) : '',
  payForAnother: actorId !== driverId,
  customContent: note,
});

const isSameTopup = (one: TopupForm, other: TopupForm): boolean =>
  parseTopupAmount(one.amountInput) === parseTopupAmount(other.amountInput) &&
  one.payForAnother === other.payForAnother &&
  (!one.payForAnother || normalizeTopupContent(one.customContent) === normalizeTopupContent(other.customContent));
