/*
 * Shows the draft's payment method in a cell that opens the payment dialog, and works out whether
 * the referral wallet covers the ride. Price and shortfall are computed here and passed on to the
 * dialog, so that the cell's warning and the dialog's options rest on the same numbers.
 */
import { useState } from 'react';
import { paymentMethodLabel } from '@/core/config/paymentMethods';
import { formatCurrency } from '@/core/text/format';
import { rideEstimateTotalVnd } from '@/rides/record/ridePrices';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { COLORS } from '@/ui/theme/tokens';
import type { BookingAction } from '../booking/useBookingAction';
import type { BookingEstimates } from '../booking/useBookingEstimates';
import { ControlCell } from './ControlCell';
import { PaymentMethodModal } from './PaymentMethodModal';
import type { ReferralBalance } from './useReferralBalance';

/**
 * A method without an entry, such as BANK_TRANSFER, gets the fallback icon below.
 */
const ICONS: Record<string, IconName> = { CASH: 'cash-outline', REFERRAL_WALLET: 'gift-outline' };

interface PaymentControlProps {
  action: BookingAction;
  estimates: BookingEstimates;
  wallet: ReferralBalance;
}

/** How the rider pays. */
export function PaymentControl({ action, estimates, wallet }: PaymentControlProps) {
  const [isOpen, setOpen] = useState(false);
  const method = useBookingStore((draft) => draft.paymentMethod);
  // The wallet takes no codes, so it has to cover the price without them.
  const totalVnd = estimates.hasQuote && estimates.selected ? rideEstimateTotalVnd(estimates.selected) : null;
  // A price of 80000 and a balance of 50000 leave 30000 missing; a balance of 100000 gives 0, not
  // a negative number. An unknown price or balance also gives 0, so 0 alone does not prove that
  // the wallet is enough.
  const shortfallVnd = totalVnd === null || wallet.balanceVnd === null ? 0 : Math.max(0, totalVnd - wallet.balanceVnd);
  // Riders who pay another way get no warning, however low the wallet is.
  const isShort = method === 'REFERRAL_WALLET' && shortfallVnd > 0;

  return (
    <>
      <ControlCell
        firm
        icon={<AppIcon name={ICONS[method] ?? 'business-outline'} size={20} color={COLORS.text} />}
        label={paymentMethodLabel(method) || 'Tiền mặt'}
        warning={isShort ? `Thiếu ${formatCurrency(shortfallVnd)}` : null}
        disabled={action.busy}
        onPress={() => !action.isBlocked() && setOpen(true)}
      />
      <PaymentMethodModal
        visible={isOpen}
        action={action}
        wallet={wallet}
        totalVnd={totalVnd}
        shortfallVnd={shortfallVnd}
        onClose={() => setOpen(false)}
      />
    </>
  );
}
