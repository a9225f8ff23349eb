/*
 * Shows an account's referral code as a QR picture, with the code itself and buttons to share or
 * save it below. The picture is drawn during rendering and can fail in two ways: `referralQrImage`
 * throws, or the image does not load. Both lead to a frame that tries again when pressed. Sharing
 * and saving go through one lock, so they cannot overlap, and a failure of either becomes an
 * alert.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { Image, Pressable, StyleSheet, Text, View } from 'react-native';
import { extractApiError } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { showAlert } from '@/platform/alert';
import { AppIcon } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { APP_SURFACE, APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { downloadQrImage } from './downloadQrImage';
import { inviteWebLink } from './inviteLinks';
import { ReferralCodeBadge } from './ReferralCodeBadge';
import { referralQrImage } from './referralQrImage';
import { shareReferralInvite } from './shareInvite';

interface Props {
  /** Names the account for which pictures are kept (`referralQrImage`). */
  accountKey: string;
  referralCode: string | null;
  role: UserRole;
}

/** The account's referral code as a QR code, with buttons to copy, share and save it. */
export function ReferralQrCard({ accountKey, referralCode, role }: Props) {
  // An empty string counts as no code too, so the parts below can rely on a code with at least one
  // character.
  if (!referralCode) {
    return (
      <View style={styles.card}>
        <AppIcon name="qr-code-outline" size={48} color={COLORS.muted} />
        <Text style={styles.message}>Bạn chưa có mã giới thiệu.{'\n'}Vui lòng kiểm tra lại thông tin tài khoản.</Text>
      </View>
    );
  }
  return (
    <View style={styles.card}>
      <QrPicture accountKey={accountKey} code={referralCode} />
      <ReferralCodeBadge code={referralCode} />
      <SendButtons accountKey={accountKey} code={referralCode} role={role} />
    </View>
  );
}

function QrPicture({ accountKey, code }: { accountKey: string; code: string }) {
  const [attempt, setAttempt] = useState(0);
  const [failed, setFailed] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt draws it again
  const picture = useMemo(() => drawn(accountKey, code), [accountKey, code, attempt]);
  // Both changes are needed. Clearing `failed` mounts the image again, and the new `attempt` makes
  // `useMemo` call `drawn` again instead of returning the null it remembers.
  const retry = () => {
    setFailed(false);
    setAttempt(attempt + 1);
  };

  // A null picture means that drawing threw; `failed` means that there is a picture but `Image`
  // could not load it. The text below tells the two apart.
  if (!picture || failed) {
    return (
      <Pressable
        role="button"
        aria-label="Tạo lại mã QR"
        onPress={retry}
        style={({ pressed }) => [styles.frame, pressed && PRESSED]}
      >
        <Text style={styles.message}>
          {picture ? 'Chưa hiện được mã QR. Chạm để thử lại.' : 'Chưa tạo được mã QR. Chạm để thử lại.'}
        </Text>
      </Pressable>
    );
  }
  return (
    <View style={styles.frame}>
      <Image
        source={{ uri: picture }}
        resizeMode="contain"
        accessibilityLabel={`Mã QR giới thiệu ${code}`}
        onError={() => setFailed(true)}
        style={styles.picture}
      />
    </View>
  );
}

/**
 * Turns an error into null, because an error thrown during rendering would unmount the tree up to
 * the next error boundary instead of showing the frame for another try.
 */
function drawn(accountKey: string, code: string): string | null {
  try {
    return referralQrImage(accountKey, code);
  } catch {
    return null;
  }
}

function SendButtons({ accountKey, code, role }: { accountKey: string; code: string; role: UserRole }) {
  const { running, run } = useOneAtATime();
  const share = () => run('share', 'Không chia sẻ được', () => shareReferralInvite(code, role));
  // The picture is asked for inside the task, not before it, so that an error thrown while drawing
  // reaches the catch in `run` and is shown as an alert.
  const save = () =>
    run('save', 'Không tải được', () =>
      downloadQrImage(referralQrImage(accountKey, code, 512), `zuvo-invite-${code}`, inviteWebLink(code)),
    );
  return (
    <View style={styles.buttons}>
      <Button
        title={running === 'share' ? 'Đang chia sẻ…' : 'Chia sẻ'}
        icon="share-social-outline"
        accessibilityLabel="Chia sẻ mã giới thiệu"
        disabled={running !== null}
        onPress={share}
        style={styles.button}
      />
      <Button
        title={running === 'save' ? 'Đang lưu…' : 'Tải QR'}
        variant="outline"
        icon="download-outline"
        accessibilityLabel="Tải ảnh QR"
        disabled={running !== null}
        onPress={save}
        style={styles.button}
      />
    </View>
  );
}

type Action = 'share' | 'save';

/** Runs one action at a time: until it is done, other presses do nothing. A failure is shown only on the open card. */
function useOneAtATime() {
  const [running, setRunning] = useState<Action | null>(null);
  // The lock is a ref because `running` changes only with the next render: two quick presses could
  // both still see null there. The state serves the labels and the disabled buttons.
  const isBusy = useRef(false);
  const isShown = useRef(false);
  // Set here and not only as the initial value: in development, React's strict mode runs the
  // cleanup and then the effect again, which would otherwise leave the ref false on an open card.
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  // `failure` is the title of the alert. A failed task does not make the returned promise reject,
  // so the buttons can ignore it.
  const run = async (action: Action, failure: string, task: () => Promise<void>) => {
    if (isBusy.current) return;
    isBusy.current = true;
    setRunning(action);
    try {
      await task();
    } catch (error) {
      if (isShown.current) showAlert(failure, extractApiError(error, 'Vui lòng thử lại.'));
    } finally {
      // Released after a failure as well; otherwise both buttons would stay disabled until the
      // card is mounted anew.
      isBusy.current = false;
      setRunning(null);
    }
  };
  return { running, run };
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: SPACING.lg },
  message: { ...APP_TEXT.muted, textAlign: 'center' },
  frame: {
    ...APP_SURFACE.card,
    width: 267,
    maxWidth: '100%',
    aspectRatio: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: SPACING.sm,
  },
  picture: { width: '100%', height: '100%' },
  buttons: { alignSelf: 'stretch', flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  button: { flexGrow: 1, minWidth: '45%' }, // beside each other, or with large text below each other
});
