import { useNavigation } from '@react-navigation/native';
import { useRef, useState } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { serverNow } from '@/core/api/serverClock';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { showAlert } from '@/platform/alert';
import type { ReferralWallet, ReferralWithdrawalRequest } from '../referralRecords';
import { isSameRequest } from '../unansweredRequests';
import { type ReferralAccount, showConfirmedWallet } from './useReferralWallet';
import { useWithdrawalForm } from './useWithdrawalForm';
import { withdrawalErrors, withdrawalRequest } from './withdrawalForm';
import { referralWithdrawalMonth } from './withdrawalTax';
import { arrivedWithdrawalsText, withdrawing } from './withdrawing';

/** For the overview: tells the outcome of a withdrawal if its form was closed before the answer came. */
export function useWithdrawalOutcome({ wallet, readAgain }: ReferralAccount) {
  withdrawing.useOutcome(wallet, (ended, isCurrent) => {
    if (ended.kind === 'accepted') {
      showConfirmedWallet(ended.wallet);
      tellAccepted();
    } else if (ended.kind === 'arrived') {
      tellArrived(ended.requests);
    } else {
      void readAgain();
      void showQueuedAlert(REFUSED, ended.message, { isCurrent });
    }
  });
}

/** The form of a withdrawal, and sending it. `wallet` is the newest known one. */
export function useReferralWithdrawal({ readAgain }: ReferralAccount, wallet: ReferralWallet) {
  const navigation = useNavigation();
  const { fields, change } = useWithdrawalForm();
  const [showsErrors, setShowsErrors] = useState(false);
  const { isSending, outcome } = withdrawing.useRequest();
  const isMonthCurrent = useMonthCheck();
  const errors = withdrawalErrors(fields, wallet);

  const leave = (confirmed: ReferralWallet) => {
    showConfirmedWallet(confirmed);
    change('amount')(''); // If there is no page below, the form stays open, and must not hold the same amount.
    if (navigation.canGoBack()) navigation.goBack();
    tellAccepted();
  };

  withdrawing.useOutcome(wallet, (ended, isCurrent) => {
    if (ended.kind === 'accepted') return leave(ended.wallet);
    if (ended.kind === 'arrived') {
      const others = ended.requests.filter((request) => !isSameRequest(request, withdrawalRequest(fields)));
      if (others.length < ended.requests.length) leave(ended.wallet);
      return tellArrived(others);
    }
    void readAgain();
    void showQueuedAlert(REFUSED, ended.message, { isCurrent });
  });

  const isBusy = isSending || outcome !== null;
  const submit = () => {
    if (isBusy) return;
    setShowsErrors(true);
    const { amount: amountError, ...bankErrors } = errors;
    if (Number(fields.amount) === 0 || Object.keys(bankErrors).length > 0) return;
    if (!isMonthCurrent(wallet)) {
      showAlert('Cập nhật ví', 'Đang cập nhật tổng rút của tháng. Vui lòng kiểm tra rồi gửi lại.');
      return void readAgain();
    }
    if (amountError) return;
    void withdrawing.send(withdrawalRequest(fields), wallet);
  };

  return { fields, change, errors: showsErrors ? errors : {}, isBusy, submit };
}

const ACCEPTED = 'Đã tạo lệnh rút';
const REFUSED = 'Chưa tạo được lệnh rút';

/** The form has closed, so the alert belongs to the session rather than to a page. */
function tellAccepted() {
  const text =
    'Tiền rút và thuế dự kiến đã được tạm giữ. Bạn nhận đủ số tiền yêu cầu; thuế trừ thêm trong ví khi Admin xác nhận đã chuyển.';
  void showQueuedAlert(ACCEPTED, text, { isCurrent: captureApiAuthSession() });
}

function tellArrived(requests: ReferralWithdrawalRequest[]) {
  if (requests.length === 0) return;
  void showQueuedAlert(ACCEPTED, arrivedWithdrawalsText(requests), { isCurrent: captureApiAuthSession() });
}

/**
 * Returns whether the wallet's totals are those of this month: the tax is computed from them. The phone's date may be
 * wrong, so after one mismatch the next totals that are read are accepted, whatever month they name.
 */
function useMonthCheck() {
  const refused = useRef<ReferralWallet>(null);
  return (wallet: ReferralWallet): boolean => {
    const totals = wallet.withdrawalMonth;
    const isThisMonth = totals?.month === referralWithdrawalMonth(serverNow()).key;
    const wasReadAnew = refused.current !== null && refused.current !== wallet;
    if (totals && (isThisMonth || wasReadAnew)) return true;
    refused.current = wallet;
    return false;
  };
}
