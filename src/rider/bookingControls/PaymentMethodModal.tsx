/*
 * Offers the payment methods as radio options and writes a tapped one straight to the booking
 * draft, without a confirm step. The wallet's balance is asked for when the options appear. Until
 * balance and price are both known and the balance is enough, the wallet option is disabled, and
 * its hint names what stands in the way.
 */
import { useEffect } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { PAYMENT_METHODS, type PaymentMethod } from '@/core/config/paymentMethods';
import { formatCurrency } from '@/core/text/format';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { BookingAction } from '../booking/useBookingAction';
import { ControlSheet, SheetTitle } from './ControlSheet';
import { type ReferralBalance, shortfallText } from './useReferralBalance';

interface PaymentMethodModalProps {
  visible: boolean;
  action: BookingAction;
  wallet: ReferralBalance;
  /** What the wallet would have to cover; null while there is no price. */
  totalVnd: number | null;
  /**
   * Also 0 while the price or the balance is unknown, so it has to be read together with those
   * two.
   */
  shortfallVnd: number;
  onClose(): void;
}

export function PaymentMethodModal({ visible, onClose, ...options }: PaymentMethodModalProps) {
  return (
    <ControlSheet visible={visible} label="Phương thức thanh toán" onClose={onClose}>
      <PaymentOptions {...options} onClose={onClose} />
    </ControlSheet>
  );
}

function PaymentOptions({ action, wallet, totalVnd, shortfallVnd, onClose }: Omit<PaymentMethodModalProps, 'visible'>) {
  const chosen = useBookingStore((draft) => draft.paymentMethod);
  const { read } = wallet;
  // Runs when the options mount and again if read becomes another function. It therefore has to
  // stay the same between renders, or the balance would be asked for again after each one.
  useEffect(read, [read]);

  // A blocked action leaves both the draft and the dialog as they are. Otherwise the voucher is
  // released before the method is set, so the store does not pass through a state with the wallet
  // and a voucher together.
  const choose = (method: PaymentMethod) => {
    if (action.isBlocked()) return;
    const draft = useBookingStore.getState();
    // The wallet takes no codes. The rider's choice of codes is kept for later.
    if (method === 'REFERRAL_WALLET') draft.releaseVoucher();
    draft.setPaymentMethod(method);
    onClose();
  };
  // The null tests are needed beside the shortfall: without a price the shortfall is 0, and that
  // test alone would enable the wallet too early.
  const walletTakesIt = !wallet.loading && wallet.balanceVnd !== null && totalVnd !== null && shortfallVnd === 0;
  // Typed by PaymentMethod, so a new method does not compile until it has an entry here, even if
  // that is an empty list.
  const hints: Record<PaymentMethod, string[]> = {
    CASH: [],
    BANK_TRANSFER: ['Quét QR của tài xế khi chốt chuyến'],
    REFERRAL_WALLET: [
      walletHint(wallet, totalVnd, shortfallVnd),
      'Không dùng cùng mã giảm giá. Phụ phí phát sinh có thể cần trả tiền mặt.',
    ],
  };

  // The mark follows the draft and not the disabled state: a wallet chosen earlier stays marked if
  // it no longer covers the price, and the other methods can still be chosen.
  return (
    <>
      <SheetTitle title="Phương thức thanh toán" />
      <ScrollView bounces={false} role="radiogroup" style={styles.list}>
        {PAYMENT_METHODS.map(({ key, label }) => (
          <Option
            key={key}
            label={label}
            hints={hints[key]}
            chosen={key === chosen}
            disabled={action.busy || (key === 'REFERRAL_WALLET' && !walletTakesIt)}
            onPress={() => choose(key)}
          />
        ))}
      </ScrollView>
    </>
  );
}

/**
 * The order of the tests counts. The shortfall means something only once balance and price are
 * known; tested earlier, its 0 would make the wallet look sufficient. With a balance of 50000 and
 * a price of 80000, the fourth test answers with the missing 30000.
 */
function walletHint({ loading, balanceVnd }: ReferralBalance, totalVnd: number | null, shortfallVnd: number): string {
  if (loading) return 'Đang kiểm tra số dư…';
  if (balanceVnd === null) return 'Không tải được số dư';
  if (totalVnd === null) return 'Đang chờ báo giá';
  if (shortfallVnd > 0) return shortfallText(shortfallVnd);
  return `Khả dụng ${formatCurrency(balanceVnd)}`;
}

interface OptionProps {
  label: string;
  hints: string[];
  chosen: boolean;
  disabled: boolean;
  onPress(): void;
}

/**
 * The hints are joined to the label for screen readers, so that the reason for a disabled option
 * is read out too. Each hint is also its own React key, so the hints of one option must differ.
 */
function Option({ label, hints, chosen, disabled, onPress }: OptionProps) {
  return (
    <Pressable
      role="radio"
      aria-label={[label, ...hints].join('. ')}
      aria-checked={chosen}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.option, pressed && PRESSED, disabled && styles.disabled]}
    >
      <View style={styles.texts}>
        <Text style={styles.label}>{label}</Text>
        {hints.map((hint) => (
          <Text key={hint} style={APP_TEXT.muted}>
            {hint}
          </Text>
        ))}
      </View>
      <AppIcon
        name={chosen ? 'checkmark-circle' : 'ellipse-outline'}
        size={24}
        color={chosen ? COLORS.primary : COLORS.borderStrong}
      />
    </Pressable>
  );
}

/**
 * The list shrinks and scrolls when the sheet has little room, and the title above it stays in
 * place.
 */
const styles = StyleSheet.create({
  list: { flexShrink: 1 },
  option: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    paddingVertical: 10,
  },
  disabled: { opacity: 0.5 },
  texts: { flex: 1 },
  label: { ...APP_TEXT.body, fontWeight: '500' },
});
