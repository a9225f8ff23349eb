import type { UserProfile } from '@/core/session/sessionTypes';
import { isInThisOrLastMonth } from '../driverWallet/recentMonths';
import type { TopupRequest, WalletAccount } from '../walletRecords';
import {
  driverTopupContent,
  normalizeTopupContent,
  parseTopupAmount,
  topupAmountError,
  topupContentError,
  topupMinimum,
} from './topupRules';

export interface TopupForm {
  /** Digits only. */
  amountInput: string;
  payForAnother: boolean;
  /** What the driver has typed to pay for another one. */
  customContent: string;
}

export interface TopupState {
  /** Failed: there is no wallet. */
  step: 'failed' | 'pending' | 'unavailable' | 'ready';
  /** The open ones, and those of this and last month. */
  requests: TopupRequest[];
  /** While one waits for its review no other can be filed. */
  pendingRequest: TopupRequest | null;
  /** Where to transfer to. */
  account: { bankName: string; accountNumber: string } | null;
  amount: number;
  transferContent: string;
  amountError: string | null;
  contentError: string | null;
  /** What to transfer is certain, and to whom. */
  transferReady: boolean;
}

/** What the top-up page shows and allows. */
export function topupState(
  wallet: WalletAccount | null,
  form: TopupForm,
  profile: Pick<UserProfile, 'referralCode' | 'phone'> | null,
  now = new Date(),
): TopupState {
  const requests = (wallet?.requests ?? []).filter(
    ({ status, createdAt }) => status === 'PENDING' || isInThisOrLastMonth(createdAt, now),
  );
  const pendingRequest = requests.find(({ status }) => status === 'PENDING') ?? null;
  const account = wallet && receivingAccount(wallet);
  const minimum = wallet && topupMinimum(wallet);
  const isOpen = wallet?.topupBankTransferVersion === 1 && wallet.topupBankReconciliation === true;

  let step: TopupState['step'] = 'ready';
  if (!wallet) step = 'failed';
  else if (pendingRequest) step = 'pending';
  else if (!isOpen || !account || !minimum) step = 'unavailable';

  const ownContent = wallet?.topupTransferContent || driverTopupContent(profile?.referralCode, profile?.phone);
  const transferContent = normalizeTopupContent(form.payForAnother ? form.customContent : ownContent);
  const amountError = minimum ? topupAmountError(form.amountInput, minimum) : null;
  const contentError = topupContentError(transferContent);
  return {
    step,
    requests,
    pendingRequest,
    account,
    amount: parseTopupAmount(form.amountInput),
    transferContent,
    amountError,
    contentError:
      contentError && !form.payForAnother ? 'Chưa lấy được nội dung chuyển khoản. Kéo xuống để tải lại.' : contentError,
    transferReady: step === 'ready' && !amountError && !contentError,
  };
}

function receivingAccount({ payment }: WalletAccount) {
  const bankName = payment?.bankName?.trim();
  const accountNumber = payment?.accountNumber?.trim();
  return bankName && accountNumber ? { bankName, accountNumber } : null;
}
