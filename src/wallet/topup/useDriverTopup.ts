import { useState } from 'react';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverWallet } from '../driverWallet/useDriverWallet';
import { createMoneyRequest } from '../moneyRequest';
import type { TopupRequest, WalletAccount } from '../walletRecords';
import { walletService } from '../walletService';
import { forgetTopupForm } from './keptTopupForm';
import { firstTopupAmount } from './topupRules';
import { type ShownTopupForm, topupState } from './topupState';
import { useTopupForm } from './useTopupForm';

const NO_REQUESTS: TopupRequest[] = [];
const filing = createMoneyRequest<TopupRequest>({ name: 'Lệnh nạp tiền vào ví', failure: 'Vui lòng thử lại.' });

/** The form of a top-up, and the request that is filed once the money has been transferred. */
export function useDriverTopup() {
  const source = useDriverWallet();
  const { wallet, error, refreshing } = source;
  const profile = useAuthStore((state) => state.profile);
  const { form: chosen, isRead, change } = useTopupForm(profile?.id ?? '', wallet?.requests ?? NO_REQUESTS);
  const form = { ...chosen, amountInput: chosen.amountInput ?? String(firstTopupAmount(wallet)) };
  const [showsErrors, setShowsErrors] = useState(false);
  const state = topupState(wallet, error !== null, form, profile);
  const { pendingRequest } = state;
  const filed = filing.useRequest();
  const isFiling = filed.isSending || filed.outcome !== null;
  const canFile = state.step === 'ready' && !isFiling && !refreshing;

  filing.useOutcome(wallet !== null, (ended, isCurrent) => {
    if (ended.kind === 'accepted') {
      source.update(withRequest(ended.answer));
      setShowsErrors(false);
    } else {
      if (ended.kind !== 'unsent') source.readAnew(); // until the wallet is there, nothing can be filed
      void showQueuedAlert('Không tạo được lệnh', ended.message, { isCurrent });
    }
  });

  return {
    ...source,
    ...state,
    loading: source.loading || !isRead,
    /** While a request waits, what it says. */
    form: pendingRequest ? formOf(pendingRequest, profile?.id) : form,
    isFiling,
    canFile,
    amountError: showsErrors && !pendingRequest ? state.amountError : null,
    contentError: showsErrors && !pendingRequest ? state.contentError : null,

    setAmountInput: (amountInput: string) => change({ amountInput }),
    setCustomContent: (customContent: string) => change({ customContent }),
    togglePayForAnother(payForAnother: boolean) {
      if (isFiling || pendingRequest) return;
      change({ payForAnother, customContent: '' });
      setShowsErrors(false);
    },

    /** The driver says that they have transferred the money. */
    async submitTopup() {
      const { account, amount, transferContent, transferReady } = state;
      if (!canFile || !wallet || !account) return;
      if (!transferReady) return setShowsErrors(true);
      const details = { payForAnother: form.payForAnother, bankTransfer: true, receivingAccount: account } as const;
      const known = wallet.requests.map(({ id }) => id);
      const isOwn = (topup: TopupRequest) => topup.amount === amount && !known.includes(topup.id);
      const isAccepted = await filing.send({
        send: (signal) => walletService.requestTopup(amount, transferContent, details, signal),
        find: async (signal) => (await walletService.listTopups(signal)).find(isOwn) ?? null,
      });
      if (isAccepted) forgetTopupForm(); // the page may be closed by now
    },
  };
}

const formOf = ({ amount, actorId, note }: TopupRequest, driverId: string | undefined): ShownTopupForm => ({
  amountInput: Number.isFinite(amount) ? String(amount) : '',
  payForAnother: actorId !== driverId,
  customContent: note,
});

/** A wallet that knows the request already has the newer state of it. */
const withRequest =
  (request: TopupRequest) =>
  (wallet: WalletAccount): WalletAccount => ({
    ...wallet,
    requests: wallet.requests.some(({ id }) => id === request.id) ? wallet.requests : [request, ...wallet.requests],
    payment: request.payment ?? wallet.payment,
  });
