/*
 * Lists the rider's vouchers in one of two modes picked from the route parameters. For browsing,
 * each card opens its details; for a booking, cards act as checkboxes, a field takes typed codes
 * and a footer button applies the choice. Both modes load through `useVoucherList` and share
 * `Vouchers` for the loading, failed and empty states. In booking mode, `useVoucherSelection` owns
 * the chosen codes, and `choiceOf` translates its state into what each card shows.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_UI } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { CodeField } from './CodeField';
import { useVoucherList } from './useVoucherList';
import { type FareForVouchers, useVoucherSelection, type VoucherSelection } from './useVoucherSelection';
import { VoucherCard, type VoucherChoice } from './VoucherCard';
import type { Voucher } from './voucherService';

type Navigation = NativeStackNavigationProp<RiderRoutes, 'RiderVouchers'>;
/**
 * Taken from the hook, so the two cannot drift apart.
 */
type VoucherList = ReturnType<typeof useVoucherList>;

/** The rider's promotion codes: to look at, or to choose from for a booking. */
export function VoucherListScreen() {
  const { params } = useRoute<RouteProp<RiderRoutes, 'RiderVouchers'>>();
  // The screen can be opened without parameters, hence the empty object.
  const { selectForBooking, fareAmount, fareQuoteToken } = params ?? {};
  // Each mode is its own component because they call different hooks, which could not be called
  // conditionally in one. A missing flag means browsing.
  if (selectForBooking !== true) return <OwnVouchers />;
  return <VouchersForBooking fareAmount={Number(fareAmount) || 0} fareQuoteToken={fareQuoteToken} />;
}

/**
 * With nothing to choose, a press on the card and one on its link both open the details.
 */
function OwnVouchers() {
  const navigation = useNavigation<Navigation>();
  const list = useVoucherList();
  const openDetails = (voucher: Voucher) => navigation.navigate('RiderVoucherDetails', { voucher });
  return (
    <View style={styles.screen}>
      <Vouchers list={list}>
        {list.vouchers.map((voucher) => {
          const open = () => openDetails(voucher);
          return <VoucherCard key={voucher.id} voucher={voucher} onPress={open} onShowConditions={open} />;
        })}
      </Vouchers>
    </View>
  );
}

/**
 * The typed code, the ticks and the footer button all work on the one `selection` made here, so a
 * change in any of them reaches the others at the next render.
 */
function VouchersForBooking(fare: FareForVouchers) {
  const navigation = useNavigation<Navigation>();
  const list = useVoucherList({ forBooking: true });
  // Receives the list as well as the fare, and `goBack` as the way to leave the screen.
  const selection = useVoucherSelection(fare, list, navigation.goBack);
  const { selected, busy, applying, paymentMethod } = selection;
  const openDetails = (voucher: Voucher) => {
    const { fareAmount } = fare;
    // Passes the fare and payment method along, so the details can judge the conditions for this
    // very booking.
    navigation.navigate('RiderVoucherDetails', { voucher, fareAmount, paymentMethod, selectForBooking: true });
  };

  return (
    <View style={styles.screen}>
      <CodeField selection={selection} />
      <Vouchers list={list}>
        {list.vouchers.map((voucher) => (
          <VoucherCard
            key={voucher.id}
            voucher={voucher}
            choice={choiceOf(voucher, selection)}
            onPress={() => selection.toggleVoucher(voucher)}
            onShowConditions={() => openDetails(voucher)}
          />
        ))}
      </Vouchers>
      <View style={styles.footer}>
        <Button
          modern
          title={selected.length > 0 ? `Áp dụng ${selected.length} mã` : 'Xong'}
          loading={applying}
          disabled={busy}
          onPress={selection.applySelection}
        />
      </View>
    </View>
  );
}

/**
 * Works out the tick and the reason against ticking from the whole selection. If a percentage code
 * is chosen, each amount code gets the warning about "phần trăm", and the reverse holds for "số
 * tiền".
 */
function choiceOf(voucher: Voucher, selection: VoucherSelection): VoucherChoice {
  const { selected, selectedType, busy } = selection;
  const isSelected = selected.includes(voucher.code);
  // A selected voucher is exempt so that it can be unticked again, and with no selected type there
  // is nothing to clash with.
  const isMixed = !isSelected && selectedType !== null && selectedType !== voucher.discountType;
  const mixedText = `Không chọn được khi đang dùng mã ${selectedType === 'PERCENT' ? 'phần trăm' : 'số tiền'}`;
  // Comes before the clash of types: a voucher the booking does not qualify for would stay
  // unavailable even after the other codes were removed.
  if (selection.isUnavailable(voucher)) return { isSelected, busy, warning: 'Chưa đủ điều kiện để chọn' };
  return { isSelected, busy, warning: isMixed ? mixedText : null };
}

/**
 * While loading, the vouchers are hidden even if some are known. After a failure, known ones stay
 * visible below the message, and the empty state appears only when loading has ended without
 * failure. `keyboardShouldPersistTaps` lets a card react to the first tap while the keyboard is
 * open.
 */
function Vouchers({ list, children }: { list: VoucherList; children: ReactNode }) {
  const { vouchers, loading, failed, retry } = list;
  return (
    <ScrollView keyboardShouldPersistTaps="handled" style={styles.list} contentContainerStyle={styles.content}>
      {(failed || loading) && (
        <LoadingOrFailed
          failed={failed}
          retrying={loading}
          onRetry={retry}
          style={vouchers.length > 0 && styles.aboveVouchers}
        />
      )}
      {!loading && !failed && vouchers.length === 0 && <EmptyState textOnly title="Chưa có mã khuyến mãi" />}
      {!loading && vouchers.length > 0 && (
        <>
          <Text role="heading" style={styles.heading}>
            Mã đang có
          </Text>
          {children}
        </>
      )}
    </ScrollView>
  );
}

/**
 * `flexGrow` on the content lets a lone message use the full height; `aboveVouchers` takes that
 * growth away when cards follow.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, ...APP_SURFACE.listPage },
  list: { flex: 1 },
  content: { ...SCREEN_CONTENT_STYLE, flexGrow: 1, gap: SPACING.md },
  aboveVouchers: { flexGrow: 0 },
  heading: { ...ACCOUNT_TYPOGRAPHY.section, color: APP_UI.ink },
  footer: { ...SCREEN_CONTENT_STYLE, paddingTop: SPACING.sm, paddingBottom: SPACING.md },
});
