/*
 * Loads the bank account for a ride and draws it with a QR code, or without one if there is none.
 * useBankTransferDetails owns the state: details and loading together decide whether the spinner,
 * the account or the retry button is on screen. A QR picture that fails to load reports back
 * through goOnWithoutQr, which either falls back to the account number or turns the whole thing
 * into a failure. Each request and popup belongs to a visit, and its results are dropped once that
 * visit is no longer current.
 */
import { useCallback, useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { toApiFailure } from '@/core/api/apiFailure';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useVisit } from '@/core/screen/useVisit';
import { useAuthStore } from '@/core/session/authStore';
import { RemoteImage } from '@/platform/RemoteImage';
import type { RideBankTransferDetails } from '@/rides/record/rideAnswers';
import { rideService } from '@/rides/service/rideService';
import { AppIcon } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { rideBankTransferQrSource } from '@/ui/images/mediaSources';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';

/** Where the rider transfers the total to: a QR code for their banking app, and the account. */
export function RiderBankTransferPayment({ rideId }: { rideId: string }) {
  const { details, loading, reload, goOnWithoutQr } = useBankTransferDetails(rideId);
  // False while there are no details, and also after goOnWithoutQr has set qrAvailable to false.
  // The heading, the picture and the line that replaces it all follow this one value.
  const showsQr = details?.qrAvailable === true;

  return (
    <View style={styles.panel}>
      <Text role="heading" style={styles.heading}>
        {showsQr ? 'Quét QR để chuyển khoản' : 'Thông tin chuyển khoản'}
      </Text>
      {loading && (
        <View style={styles.waiting}>
          <ActivityIndicator color={COLORS.primary} />
          <Text style={APP_TEXT.muted}>Đang tải mã QR…</Text>
        </View>
      )}
      {showsQr && <QrPicture rideId={rideId} onError={goOnWithoutQr} />}
      {details && !showsQr && (
        <View style={styles.line}>
          <AppIcon name="business-outline" />
          <Text style={styles.lineText}>Chuyển theo thông tin tài khoản bên dưới.</Text>
        </View>
      )}
      {details && (
        <>
          {(details.bankName || details.bankAccount || details.bankAccountHolder) && (
            <View style={styles.account}>
              <Detail label="Ngân hàng" value={details.bankName} />
              <Detail label="Số tài khoản" value={details.bankAccount} selectable />
              <Detail label="Chủ tài khoản" value={details.bankAccountHolder} />
            </View>
          )}
          <View>
            <Text style={APP_TEXT.muted}>Kiểm tra đúng số tiền và người nhận trước khi chuyển.</Text>
            <Text style={APP_TEXT.muted}>Sau khi nhận tiền, tài xế sẽ hoàn tất chuyến.</Text>
          </View>
        </>
      )}
      {!details && !loading && <Button title="Thử lại" variant="outline" onPress={reload} />}
    </View>
  );
}

/** Reads the account again each time the rider returns to the screen. */
function useBankTransferDetails(rideId: string) {
  // load depends on begin, and the effect below depends on load. A new begin is therefore what
  // starts another read without a press of the button.
  const begin = useVisit(`ride-bank-transfer:${rideId}`);
  const [details, setDetails] = useState<RideBankTransferDetails | null>(null);
  const [loading, setLoading] = useState(true);

  const load = useCallback(async () => {
    const visit = begin();
    if (!visit) return;
    const { signal, isCurrent } = visit;
    setLoading(true);
    // The old account must go before the new read: it could be outdated, and after a failure the
    // retry button appears only if details is null.
    setDetails(null);
    try {
      const answer = await rideService.bankTransferDetails(rideId, signal);
      // An answer that arrives after its visit has ended is ignored, or it could overwrite what a
      // newer read has set.
      if (isCurrent()) setDetails(answer);
    } catch (error) {
      // The popup is not awaited, so loading ends below while the message is still open.
      tellFailure(toApiFailure(error, LOAD_FAILED).message, isCurrent);
    }
    // Stands after the try block, so it runs after success and failure alike. An outdated read
    // must not do this, because a newer one may still be loading.
    if (isCurrent()) setLoading(false);
  }, [begin, rideId]);

  // Reads on mount and again whenever load changes, for instance for another ride.
  useEffect(() => {
    void load();
  }, [load]);

  /**
   * Called if the QR code cannot be shown. If there is no account number either, the rider could not pay: that is a
   * failure.
   */
  const goOnWithoutQr = () => {
    // Keeps the account and only drops the picture. With the number 0071, showsQr turns false,
    // QrPicture is unmounted and the line about the account details takes its place.
    if (details?.bankAccount) return setDetails({ ...details, qrAvailable: false });
    // With neither picture nor number there is nothing to pay with. Clearing the details while
    // loading is already false brings up the retry button, and the popup gives the reason.
    setDetails(null);
    const visit = begin();
    if (visit) tellFailure(LOAD_FAILED, visit.isCurrent);
  };

  return { details, loading, reload: () => void load(), goOnWithoutQr };
}

/**
 * Doubles as the fallback text for errors of the request and as the message when the QR code
 * fails.
 */
const LOAD_FAILED = 'Không tải được thông tin chuyển khoản.';

/**
 * Shows nothing if the failure has no message. isCurrent goes along to the popup, since the rider
 * may have left before its turn in the queue comes.
 */
function tellFailure(message: string | null, isCurrent: () => boolean) {
  if (message) void showQueuedAlert('Chưa tải được thông tin chuyển khoản', message, { isCurrent });
}

/**
 * Covers the frame with a spinner until the picture has loaded. A reload clears the details and so
 * unmounts this component, which means that the next picture starts with the spinner again.
 */
function QrPicture({ rideId, onError }: { rideId: string; onError: () => void }) {
  const token = useAuthStore((state) => state.token);
  const [loaded, setLoaded] = useState(false);
  const source = rideBankTransferQrSource(token, rideId);
  return (
    <View style={styles.qrFrame}>
      {source && (
        <RemoteImage
          {...source}
          skipCache
          resizeMode="contain"
          accessibilityLabel="Mã QR chuyển khoản"
          onLoad={() => setLoaded(true)}
          onError={onError}
          style={styles.qr}
        />
      )}
      {!loaded && <ActivityIndicator color={COLORS.primary} style={StyleSheet.absoluteFill} />}
    </View>
  );
}

interface DetailProps {
  label: string;
  /**
   * An empty string hides the row just as a missing value does, since the check is for truthiness.
   */
  value: string;
  /** Can be marked and copied. */
  selectable?: boolean;
}

/** Draws nothing if there is no value. */
const Detail = ({ label, value, selectable = false }: DetailProps) =>
  value ? (
    <View style={styles.detail}>
      <Text style={APP_TEXT.muted}>{label}</Text>
      <Text selectable={selectable} style={styles.value}>
        {value}
      </Text>
    </View>
  ) : null;

/**
 * Shared by the picture, its frame and the waiting box; changing it in one place keeps the three
 * in step.
 */
const QR_SIZE = 196;

const styles = StyleSheet.create({
  panel: { gap: SPACING.md },
  heading: APP_TEXT.heading,
  // As high as the QR code, so that the sheet does not jump when the code appears.
  waiting: { minHeight: QR_SIZE, alignItems: 'center', justifyContent: 'center', gap: SPACING.sm },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  lineText: { ...APP_TEXT.body, flex: 1 },
  qrFrame: { alignSelf: 'center', width: QR_SIZE, height: QR_SIZE },
  qr: { width: QR_SIZE, height: QR_SIZE },
  account: { ...APP_SURFACE.softCard, gap: SPACING.sm, padding: SPACING.md },
  detail: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: SPACING.md },
  value: { ...APP_TEXT.body, flexShrink: 1, marginLeft: 'auto', textAlign: 'right', fontWeight: FONT_WEIGHT.medium },
});
