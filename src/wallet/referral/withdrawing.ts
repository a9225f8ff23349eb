/*
 * Sets up the one request object that the form and the wallet page share: it sends a withdrawal,
 * and if the answer is lost, looks for a matching entry in the wallet.
 */
import { formatCurrency } from '@/core/text/format';
import { createMoneyRequest } from '../moneyRequest';
import type { ReferralWallet, ReferralWithdrawal, ReferralWithdrawalRequest } from '../referralRecords';
import { walletService } from '../walletService';
import { isMaskOf } from './withdrawalForm';

/** Sends withdrawals of rewards. */
export const withdrawing = createMoneyRequest<ReferralWithdrawalRequest, ReferralWallet, ReferralWithdrawal>({
  name: 'Lệnh rút tiền thưởng',
  failure: 'Vui lòng kiểm tra thông tin và thử lại.',
  send: walletService.requestReferralWithdrawal,
  read: walletService.referralWalletNow,
  entriesOf: ({ withdrawals }) => withdrawals ?? [],
  // For example, 200,000 with the mask "•• 3456" matches a request for 200,000 to 0071000123456.
  isEntryOf: ({ amount, bankAccountMasked }, request) =>
    amount === request.amount && isMaskOf(bankAccountMasked, request.bankAccount),
  // An earlier withdrawal that has turned up stops the new one, so that the user can decide
  // whether to send both.
  obstacle: (_wallet, arrived) =>
    arrived.length > 0
      ? `${arrivedWithdrawalsText(arrived)} Lệnh mới chưa được gửi: chỉ gửi lại nếu bạn muốn rút thêm.`
      : null,
});

/** Tells that earlier withdrawals have been created, with their details: the form may hold others by now. */
export const arrivedWithdrawalsText = (requests: ReferralWithdrawalRequest[]): string =>
  requests
    .map(
      ({ amount, bankAccount, bankName }) =>
        `Lệnh rút ${formatCurrency(amount)} về tài khoản ${bankAccount} (${bankName}) đã được tạo.`,
    )
    .join(' ');
