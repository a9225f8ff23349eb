import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { serverNow } from '@/core/api/serverClock';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { showAlert } from '@/platform/alert';
import { createMoneyRequest } from '../moneyRequest';
import type { ReferralWallet } from '../referralRecords';
import { walletService } from '../walletService';
import type { ReferralAccount } from './useReferralWallet';
import { useWithdrawalForm } from './useWithdrawalForm';
import { withdrawalErrors, withdrawalRequest } from './withdrawalForm';
import { referralWithdrawalMonth } from './withdrawalTax';

const withdrawing = createMoneyRequest<ReferralWallet>({
  name: 'Lệnh rút tiền thưởng',
  failure: 'Vui lòng kiểm tra thông tin và thử lại.',
});

/** For the wallet's first page: the outcome of a withdrawal whose form was closed before it came. */
export function useWithdrawalOutcome({ wallet, check, update }: ReferralAccount) {
  withdrawing.useOutcome(wallet !== null, (ended, isCurrent) => {
    if (ended.kind === 'accepted') {
      update(() => ended.answer);
      tellAccepted();
    } else {
      check();
      void showQueuedAlert(REFUSED, ended.message, { isCurrent });
    }
  });
}

/** The form of a withdrawal, and its sending. `wallet`: the newest one that is known. */
export function useReferralWithdrawal({ refreshing, hasFailed, check }: ReferralAccount, wallet: ReferralWallet) {
  const navigation = useNavigation();
  const { fields, change } = useWithdrawalForm();
  const [showsErrors, setShowsErrors] = useState(false);
  const { isSending, outcome } = withdrawing.useRequest();
  const isMonthCurrent = useMonthCheck();
  const errors = withdrawalErrors(fields, wallet);
  const sent = useRef<{ wallet: ReferralWallet; amount: number; isUnclear: boolean }>(null);

  const leave = () => {
    sent.current = null;
    change('amount')(''); // where no page lies below, the form stays
    if (navigation.canGoBack()) navigation.goBack();
    tellAccepted();
  };

  withdrawing.useOutcome(true, (ended, isCurrent) => {
    if (ended.kind === 'accepted') return leave();
    if (sent.current) sent.current.isUnclear = ended.kind === 'unclear';
    check(); // until the wallet is there, nothing can be sent
    void showQueuedAlert(REFUSED, ended.message, { isCurrent });
  });

  const leaveIfArrived = useEffectEvent((newest: ReferralWallet) => {
    if (!sent.current?.isUnclear) return;
    const { wallet: before, amount } = sent.current;
    if (hasNewWithdrawal(amount, before, newest)) leave();
  });
  useEffect(() => leaveIfArrived(wallet), [wallet]);

  const isBusy = isSending || outcome !== null;
  const canSend = !isBusy && !refreshing && !hasFailed;
  const submit = () => {
    if (!canSend) return;
    setShowsErrors(true);
    const { amount: amountError, ...bankErrors } = errors;
    if (Number(fields.amount) === 0 || Object.keys(bankErrors).length > 0) return;
    if (!isMonthCurrent(wallet)) {
      showAlert('Cập nhật ví', 'Đang cập nhật tổng rút của tháng. Vui lòng kiểm tra rồi gửi lại.');
      return check();
    }
    if (amountError) return;
    const request = withdrawalRequest(fields);
    const { amount } = request;
    sent.current = { wallet, amount, isUnclear: false };
    void withdrawing.send({
      send: (signal) => walletService.requestReferralWithdrawal(request, signal),
      async find(signal) {
        const newest = await walletService.referralWalletNow(signal);
        return hasNewWithdrawal(amount, wallet, newest) ? newest : null;
      },
    });
  };

  return { fields, change, errors: showsErrors ? errors : {}, isBusy, canSend, submit };
}

const REFUSED = 'Chưa tạo được lệnh rút';

/** The user is on another page by now, but still the same one. */
function tellAccepted() {
  const text =
    'Tiền rút và thuế dự kiến đã được tạm giữ. Bạn nhận đủ số tiền yêu cầu; thuế trừ thêm trong ví khi Admin xác nhận đã chuyển.';
  void showQueuedAlert('Đã tạo lệnh rút', text, { isCurrent: captureApiAuthSession() });
}

/** Another phone of the account may have asked for another amount meanwhile. */
function hasNewWithdrawal(amount: number, before: ReferralWallet, after: ReferralWallet): boolean {
  const known = before.withdrawals?.map(({ id }) => id) ?? [];
  return (
    after.withdrawals?.some((withdrawal) => withdrawal.amount === amount && !known.includes(withdrawal.id)) ?? false
  );
}

/**
 * Whether the totals are those of this month, on which the tax is computed. A phone may have a wrong date: totals that
 * were read because of this check count, whatever month they name.
 */
function useMonthCheck() {
  const readIn = useRef<string>(null);
  return ({ withdrawalMonth }: ReferralWallet): boolean => {
    const { key } = referralWithdrawalMonth(serverNow());
    const isCurrent = Boolean(withdrawalMonth) && (withdrawalMonth?.month === key || readIn.current === key);
    readIn.current = key;
    return isCurrent;
  };
}
