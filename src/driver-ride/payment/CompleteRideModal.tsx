import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { paymentMethodLabel } from '@/core/config/paymentMethods';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { usePressPause } from '@/platform/pressPause';
import { CostRow } from '@/rides/display/CostRow';
import { TripDetailsButton } from '@/rides/display/TripDetailsButton';
import type { Ride } from '@/rides/record/ride';
import { isBikeVehicleKey } from '@/rides/vehicles/vehicleKeys';
import { AppModal } from '@/ui/controls/AppModal';
import { Button } from '@/ui/controls/Button';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import { SAFETY_ACTIONS_BOTTOM, SafetyActions } from '../safety/SafetyActions';
import { goDriverHome } from '../screen/leaveRide';
import type { OpenedRide } from '../screen/openedRide';
import { openTripDetails } from '../screen/openTripDetails';
import { awaitsTransfer, type CompletionStep, isPaidByTransfer } from './completionRules';
import { FeeEntryList } from './FeeEntryList';
import { amountToCollect, PaymentFigures } from './PaymentFigures';
import { TransferReceipt } from './TransferReceipt';
import { type RideCompletion, useRideCompletion } from './useRideCompletion';

const TITLES: Record<CompletionStep, string> = {
  fees: 'Nhập phụ phí nếu có',
  review: 'Đã tới điểm trả',
  payment: 'Thanh toán',
};

interface Props {
  opened: OpenedRide;
  /** A ride at its drop-off. */
  ride: Ride;
}

/** Leads the driver from the drop-off to the end of the ride: fees, total and payment. */
export function CompleteRideModal({ opened, ride }: Props) {
  const completion = useRideCompletion(opened, ride);
  const { isOpen, isBusy, editFees } = completion;
  const { top } = useSafeAreaInsets();
  useOperationErrorPopup(completion.message, `complete:${ride.id}`);
  const goBack = () => {
    if (isBusy) return;
    if (editFees) editFees();
    else goDriverHome(opened.navigation);
  };

  return (
    <AppModal
      transparent
      visible={isOpen}
      animationType="fade"
      aria-label={TITLES[completion.step]}
      onRequestClose={goBack}
    >
      <View style={[styles.screen, { paddingTop: top + SAFETY_ACTIONS_BOTTOM }]}>
        <ModalSurface aria-modal style={styles.card}>
          <ScrollView keyboardShouldPersistTaps="handled" style={styles.scroll} contentContainerStyle={styles.content}>
            <Heading opened={opened} completion={completion} onBack={goBack} />
            {completion.step === 'fees' ? (
              <>
                <FeeEntryList fees={completion.fees} disabled={completion.isWorking} />
                <FeeTotals completion={completion} />
              </>
            ) : (
              <PaymentFigures ride={ride} summary={completion.summary} />
            )}
            {completion.step === 'payment' && <PaymentNotes completion={completion} />}
            {completion.mayRetry && (
              <Button
                title={completion.isUnconfirmed ? 'Kiểm tra lại' : 'Thử lại'}
                variant="outline"
                disabled={isBusy}
                onPress={completion.retry}
              />
            )}
          </ScrollView>
          <Footer opened={opened} completion={completion} />
        </ModalSurface>
        {/* On the page they would lie behind this window, and they are needed when there is a dispute about the money. */}
        <SafetyActions rideId={ride.id} status={ride.status} role="driver" />
      </View>
    </AppModal>
  );
}

/** The sum of the fees, and what the rider will be asked for. */
function FeeTotals({ completion: { ride, summary, isReckoning } }: { completion: RideCompletion }) {
  return (
    <View>
      <CostRow label="Tổng phụ phí" amount={summary?.passThroughTotalVnd} isReckoning={isReckoning} />
      <CostRow {...amountToCollect(ride, summary)} isReckoning={isReckoning} />
    </View>
  );
}

interface PartProps {
  opened: OpenedRide;
  completion: RideCompletion;
}

function Heading({ opened, completion, onBack }: PartProps & { onBack: () => void }) {
  const { ride, step, editFees, isBusy } = completion;
  return (
    <View>
      {!isBikeVehicleKey(ride.vehicleType) && (
        <Text style={APP_TEXT.muted}>{`Bước ${step === 'fees' ? 1 : 2} / 2`}</Text>
      )}
      <View style={styles.heading}>
        <HeaderBackButton label={editFees ? 'Chỉnh lại phụ phí' : 'Về trang chủ'} disabled={isBusy} onPress={onBack} />
        <Text role="heading" style={styles.title}>
          {TITLES[step]}
        </Text>
        <TripDetailsButton onPress={() => openTripDetails(opened)} />
      </View>
    </View>
  );
}

/** How the rider pays, if not simply in cash. */
function PaymentNotes({ completion }: { completion: RideCompletion }) {
  const { ride, summary, isReceived, isBusy, failure, toggleReceived } = completion;
  const isTransfer = isPaidByTransfer(ride);
  const needsNoCash = summary !== null && !summary.requiresCashConfirmation && ride.paymentMethod !== 'WALLET';
  return (
    <>
      {summary && awaitsTransfer(completion) ? (
        <TransferReceipt
          totalVnd={summary.customerPaysTotalVnd}
          isReceived={isReceived}
          disabled={isBusy || failure !== null}
          onToggle={toggleReceived}
        />
      ) : (
        needsNoCash && (
          <View style={styles.note}>
            <Text style={APP_TEXT.heading}>{paymentMethodLabel(ride.paymentMethod) || 'Thanh toán điện tử'}</Text>
            <Text style={APP_TEXT.body}>
              {isTransfer ? 'Tổng 0đ, không cần chuyển khoản.' : 'Không thu thêm tiền mặt từ khách.'}
            </Text>
          </View>
        )
      )}
      {isTransfer && ride.paymentSummaryReadyAt && (
        <Text style={APP_TEXT.muted}>Tổng tiền đã gửi khách. Nếu cần điều chỉnh, hãy liên hệ Hỗ trợ.</Text>
      )}
    </>
  );
}

function Footer({ opened, completion }: PartProps) {
  const { ride, step, summary, isBusy, isWorking, mayGoOn, goOn } = completion;
  return (
    <View style={styles.footer}>
      <Button
        modern
        title="Hỗ trợ"
        variant="neutral"
        disabled={isBusy}
        onPress={() => opened.navigation.navigate('DriverSupportCenter', { rideId: ride.id })}
      />
      <GoOnButton
        key={step === 'payment' ? summary?.customerPaysTotalVnd : step} // the driver has to see what they confirm
        title={step === 'payment' ? 'Hoàn thành' : 'Tiếp tục'}
        loading={isWorking}
        disabled={!mayGoOn}
        onPress={goOn}
      />
    </View>
  );
}

function GoOnButton(button: { title: string; loading: boolean; disabled: boolean; onPress: () => void }) {
  usePressPause();
  return (
    <View style={styles.goOn}>
      <Button modern {...button} />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', backgroundColor: 'rgba(0,0,0,0.45)' },
  card: { backgroundColor: APP_UI.white },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: SPACING.md, padding: SPACING.lg },
  heading: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  title: { ...APP_TEXT.heading, flex: 1, fontSize: 18, lineHeight: 26 },
  note: { ...APP_SURFACE.softCard, gap: 2, padding: SPACING.md },
  footer: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.md, padding: SPACING.lg, paddingTop: SPACING.sm },
  goOn: { flexGrow: 1, flexBasis: 140 },
});
