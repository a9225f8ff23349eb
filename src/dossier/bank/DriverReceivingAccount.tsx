/*
 * Shows the account card in the driver's wallet, or a placeholder while the account is loading or
 * could not be read. One hook supplies the data: the account texts come from the private profile,
 * and the review state and the right to edit are derived from the same readings. When a review is
 * approved but the profile still has older data, the profile is read again. The page that holds
 * the card can refresh it through the ref.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import type { DriverRoutes } from '@/core/screen/routes';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { useAuthStore } from '@/core/session/authStore';
import { ProfileReviewStatusIcon } from '@/ui/account/ProfileReviewStatusIcon';
import { PROFILE_REVIEW_STATE } from '@/ui/account/profileStatus';
import { useChangeAnnouncement } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { privateImageSource } from '@/ui/images/mediaSources';
import { ImageViewerModal } from '@/ui/photos/ImageViewerModal';
import { UI_STYLES } from '@/ui/theme/accountStyles';
import { ACCOUNT_TYPOGRAPHY, APP_TEXT, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import type { RefreshableCard } from '@/wallet/driverWallet/DriverWalletPage';
import { mayEditBank } from './bankEditorAccess';
import { hasReceivingAccount, isProfileOutdated, receivingAccountState, receivingQrPath } from './receivingAccountCard';
import { useReceivingAccount } from './useReceivingAccount';

/** The bank account that a driver is paid to, the state of its review, and the button to change it. */
export function DriverReceivingAccount({ ref }: { ref?: Ref<RefreshableCard> }) {
  const account = useReceivingAccount();
  const { loading, refreshing, refresh, usesDossier, view } = account;
  // A driver with a dossier whose view is absent is treated as a failed read, because the right to
  // edit depends on the fields in that view.
  const error = account.error ?? (usesDossier && !view ? 'Chưa tải được kết quả xác minh ngân hàng.' : null);

  useOperationErrorPopup(loading || refreshing ? null : error, 'receiving-account');
  useProfileRefreshAfterApproval(account);
  // Without a dependency list the handle is renewed after each render, so the page calls the
  // latest refresh.
  useImperativeHandle(ref, () => ({ refresh }));

  const { fontScale = 1 } = useWindowDimensions();
  // A refresh alone does not hide the card. Past this line a read is loading or an error is set,
  // so not loading means failed.
  if (!loading && !error) return <AccountCard account={account} />;
  // Only the texts grow with the system font size, not the padding above and below. At a scale of
  // 1.5 they take 107 × 1.5 = 160.5.
  const minHeight = ACCOUNT_TEXT_HEIGHT * fontScale + 2 * SPACING.lg;
  return <LoadingOrFailed failed={!loading} retrying={refreshing} onRetry={refresh} style={{ minHeight }} />;
}

/** The texts of an account with its QR code, which most drivers have. So the card does not grow when it is read. */
const ACCOUNT_TEXT_HEIGHT = 107;

/** After an approval the profile has the new account, so it is read again, once for each revision of the dossier. */
function useProfileRefreshAfterApproval(account: ReturnType<typeof useReceivingAccount>) {
  const { usesDossier, view, privateProfile, loading, refreshing, refreshAccount } = account;
  // The dossier for which the profile was last read again. It is a ref because changing it need
  // not render the card.
  const readFor = useRef<string>(undefined);
  const isApproved = usesDossier && view !== null && receivingAccountState(account) === 'verified';
  // While a read runs the profile is not judged, as newer data may be on its way.
  const isOutdated = isApproved && !loading && !refreshing && isProfileOutdated(view, privateProfile);
  // The application is part of the key, so revision 8 of another application counts as a new
  // dossier.
  const dossier = `${view?.applicationId}:${view?.revision}`;

  useEffect(() => {
    // A profile that is still outdated after the read makes isOutdated go false and then true
    // again. Without this comparison that would start reads without end.
    if (!isOutdated || readFor.current === dossier) return;
    // Marked before the read starts, so this effect does not repeat a failed read for the same
    // revision.
    readFor.current = dossier;
    void refreshAccount();
  }, [isOutdated, dossier, refreshAccount]);
}

function AccountCard({ account }: { account: ReturnType<typeof useReceivingAccount> }) {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const { privateProfile } = account;
  // The texts come from the profile alone, so the card can show the account in use while the state
  // below it tells of a change under review.
  const inUse = hasReceivingAccount(privateProfile) ? privateProfile : null;
  const action = inUse ? 'Chỉnh sửa' : 'Thêm mới';
  const state = receivingAccountState(account);
  // for example that a change waits for review now
  useChangeAnnouncement(`Tài khoản ngân hàng: ${PROFILE_REVIEW_STATE[state].label}`);

  return (
    <View style={[styles.card, styles.row]}>
      <View style={styles.account}>
        <Text style={styles.bank}>{inUse?.bankName ?? 'Tài khoản ngân hàng'}</Text>
        {inUse && (
          <>
            <Text selectable style={styles.number}>
              {inUse.bankAccount}
            </Text>
            <Text style={APP_TEXT.muted}>{inUse.bankAccountHolder}</Text>
          </>
        )}
        <ProfileReviewStatusIcon state={state} caption />
        {inUse && (inUse.bankQr ? <QrLink path={inUse.bankQr} /> : <Text style={APP_TEXT.muted}>{NO_QR}</Text>)}
      </View>
      <Button
        title={action}
        variant="outline"
        accessibilityLabel={`${action} thông tin nhận tiền`}
        modern
        disabled={!mayEditBank(account)}
        onPress={() => navigation.navigate('DriverProfileEdit', { fieldKey: 'bank' })}
        style={styles.button}
      />
    </View>
  );
}

/**
 * Shown only next to an account. Without one, neither this text nor the link appears.
 */
const NO_QR = 'Chưa có mã QR đã xác minh';

/**
 * Opens the QR code in a viewer. The image is private, so its source is built with the session
 * token.
 */
function QrLink({ path }: { path: string }) {
  const token = useAuthStore((state) => state.token);
  const source = privateImageSource(token, receivingQrPath(path));
  // The viewer is visible only while the stored key equals this one. A new token or address
  // therefore closes it without an effect.
  const key = `${token}:${source.uri}`;
  const [openKey, setOpenKey] = useState<string | null>(null); // another code closes the viewer
  return (
    <>
      <Pressable
        role="button"
        aria-label="Xem mã QR ngân hàng"
        hitSlop={8}
        onPress={() => setOpenKey(key)}
        style={({ pressed }) => [styles.qr, pressed && PRESSED]}
      >
        <AppIcon name="qr-code-outline" size={18} color={APP_UI.link} />
        <Text style={styles.qrText}>Mã QR</Text>
      </Pressable>
      <ImageViewerModal
        visible={openKey === key}
        uri={source.uri}
        imageSource={source}
        title="Mã QR"
        onClose={() => setOpenKey(null)}
      />
    </>
  );
}

/**
 * The row may wrap: the texts keep a width of at least 140, and the button moves below them if it
 * does not fit. Its fixed width is lifted to a minimum, so a longer title can widen it.
 */
const styles = StyleSheet.create({
  card: { padding: SPACING.lg },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.md },
  account: { flex: 1, minWidth: 140, gap: SPACING.xs },
  bank: APP_TEXT.heading,
  number: { ...ACCOUNT_TYPOGRAPHY.numeric, color: APP_UI.ink, fontVariant: ['tabular-nums'] },
  qr: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-start', gap: 6, paddingVertical: 4 },
  qrText: { ...ACCOUNT_TYPOGRAPHY.action, color: APP_UI.link },
  button: { ...UI_STYLES.walletActionSize, width: undefined, minWidth: UI_STYLES.walletActionSize.width },
});
