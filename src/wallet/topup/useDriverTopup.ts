import { useState } from 'react';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverWallet } from '../driverWallet/useDriverWallet';
import type { TopupRequest, WalletAccount } from '../walletRecords';
import { forgetTopupAmount } from './keptTopupAmount';
import { isWaiting, topupFiling } from './topupFiling';
import { topupState } from './topupState';
import { formOf, useTopupForm } from './useTopupForm';

/** The form of a top-up, and the request that the driver files after the transfer. */
export function useDriverTopup() {
  const source = useDriverWallet();
  const { wallet, refreshing } = source;
  const profile = useAuthStore((state) => state.profile);
  const driverId = profile?.id ?? '';
  const { form, isRead, change } = useTopupForm(driverId, wallet);
  const [showsErrors, setShowsErrors] = useState(false);
  const state = topupState(source, form, profile);
  const { pendingRequest } = state;
  const filed = topupFiling.useRequest();
  const isFiling = filed.isSending || filed.outcome !== null;
  const canFile = state.step === 'ready' && !isFiling && !refreshing;

  topupFiling.useOutcome(wallet?.requests ?? null, (ended, isCurrent) => {
    if (ended.kind === 'accepted') {
      source.update(withRequests(ended.wallet));
      setShowsErrors(false);
    }
    if ('wallet' in ended) {
      if (ended.wallet.some(isWaiting)) return; // The page already shows the pending request.
      const text = 'Lệnh nạp tiền đã đến nơi và được xét duyệt. Kết quả có trong “Lịch sử nạp ví”.';
      void showQueuedAlert('Đã tạo lệnh', text, { isCurrent });
    } else {
      if (ended.kind !== 'unsent') void source.readAgain();
      void showQueuedAlert('Không tạo được lệnh', ended.message, { isCurrent });
    }
  });

  return {
    ...source,
    ...state,
    loading: source.loading || !isRead,
    /** While a request is pending, the form shows that request. */
    form: pendingRequest ? formOf(pendingRequest, driverId) : form,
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
      const recipient = { note: transferContent, payForAnother: form.payForAnother };
      const order = { amount, ...recipient, bankTransfer: true, receivingAccount: account } as const;
      const isAccepted = await topupFiling.send(order, wallet.requests);
      if (isAccepted) forgetTopupAmount(); // Here rather than in `useOutcome`, because the page may be closed by now.
    },
  };
}

/** Adds new requests. If the wallet already has a request, its copy is newer and stays. */
const withRequests =
  (requests: readonly TopupRequest[]) =>
  (wallet: WalletAccount): WalletAccount => {
    const added = requests.filter((request) => !wallet.requests.some(({ id }) => id === request.id));
    return { ...wallet, requests: [...added, ...wallet.requests], payment: added[0]?.payment ?? wallet.payment };
  };
