import { useEffect, useEffectEvent, useState } from 'react';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAppActive } from '@/core/screen/useAppActive';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverWallet } from '../driverWallet/useDriverWallet';
import { createMoneyRequest } from '../moneyRequest';
import type { TopupRequest, WalletAccount } from '../walletRecords';
import { walletService } from '../walletService';
import { type TopupForm, topupState } from './topupState';

const EMPTY_FORM: TopupForm = { amountInput: '100000', payForAnother: false, customContent: '' };

const filing = createMoneyRequest<TopupRequest>('Vui lòng thử lại.');

/** The form of a top-up, and the request that is filed once the money has been transferred. */
export function useDriverTopup() {
  const source = useDriverWallet();
  const { wallet, error, refreshing } = source;
  const profile = useAuthStore((state) => state.profile);
  const [form, setForm] = useState(EMPTY_FORM);
  const [showsErrors, setShowsErrors] = useState(false);
  const state = topupState(wallet, error !== null, form, profile);
  const { pendingRequest } = state;
  const filed = filing.useRequest();
  const isFiling = filed.isSending || filed.outcome !== null;
  const canFile = state.step === 'ready' && !isFiling && !refreshing;

  useFiledTopup(source, () => setShowsErrors(false));

  return {
    ...source,
    ...state,
    /** While a request waits, what it says. */
    form: pendingRequest ? formOf(pendingRequest, profile?.id) : form,
    isFiling,
    canFile,
    amountError: showsErrors && !pendingRequest ? state.amountError : null,
    contentError: showsErrors && !pendingRequest ? state.contentError : null,

    setAmountInput: (amountInput: string) => setForm((before) => ({ ...before, amountInput })),
    setCustomContent: (customContent: string) => setForm((before) => ({ ...before, customContent })),
    togglePayForAnother(payForAnother: boolean) {
      if (isFiling || pendingRequest) return;
      setForm((before) => ({ ...before, payForAnother, customContent: '' }));
      setShowsErrors(false);
    },

    /** The driver says that they have transferred the money. */
    submitTopup() {
      const { account, amount, transferContent, transferReady } = state;
      if (!canFile || !account) return;
      if (!transferReady) return setShowsErrors(true);
      const details = { payForAnother: form.payForAnother, bankTransfer: true, receivingAccount: account } as const;
      void filing.send((signal) => walletService.requestTopup(amount, transferContent, details, signal));
    },
  };
}

const formOf = ({ amount, actorId, note }: TopupRequest, driverId: string | undefined): TopupForm => ({
  amountInput: Number.isFinite(amount) ? String(amount) : '',
  payForAnother: actorId !== driverId,
  customContent: note,
});

/** Tells a driver who is here, or back, how the filing has ended. */
function useFiledTopup({ wallet, update, readAnew }: ReturnType<typeof useDriverWallet>, onFiled: () => void) {
  const begin = useFocusedRequestScope('topup-outcome');
  const isActive = useAppActive();
  const { outcome } = filing.useRequest();

  const tell = useEffectEvent((isCurrent: () => boolean) => {
    const ended = filing.take();
    if (ended?.kind === 'accepted') {
      update(withRequest(ended.answer));
      onFiled();
    } else if (ended) {
      if (ended.kind !== 'unsent') readAnew(); // until the wallet is there, nothing can be filed
      void showQueuedAlert('Không tạo được lệnh', ended.message, { isCurrent });
    }
  });

  const isLoaded = wallet !== null;
  useEffect(() => {
    const isCurrent = isActive && isLoaded && outcome ? begin() : null;
    if (isCurrent) tell(isCurrent);
  }, [begin, isActive, isLoaded, outcome]);
}

/** A wallet that knows the request already has the newer state of it. */
const withRequest =
  (request: TopupRequest) =>
  (wallet: WalletAccount): WalletAccount => ({
    ...wallet,
    requests: wallet.requests.some(({ id }) => id === request.id) ? wallet.requests : [request, ...wallet.requests],
    payment: request.payment ?? wallet.payment,
  });
