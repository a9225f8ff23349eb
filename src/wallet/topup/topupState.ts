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
  /** The content that the driver typed to pay for another driver. */
  customContent: string;
}

export interface TopupState {
  /**
   * "failed": the wallet could not be read, and the receiving account may have changed since the last time.
   * "unavailable": the wallet takes no transfers at present.
   */
  step: 'failed' | 'pending' | 'unavailable' | 'ready';
  /** All pending requests, and the others of this and last month. */
  requests: TopupRequest[];
  /** While a request is pending, no other can be filed. */
  pendingRequest: TopupRequest | null;
  /** The bank account that receives the transfer. */
  account: { bankName: string; accountNumber: string } | null;
  amount: number;
  transferContent: string;
  amountError: string | null;
  contentError: string | null;
  /** Amount and content are valid, so the details of the transfer can be shown. */
  transferReady: boolean;
}

/** What the top-up page shows and allows. */
export function topupState(
  { wallet, error }: { wallet: WalletAccount | null; error: string | null },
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
  if (!wallet || error !== null) step = 'failed';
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
