import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { AnnouncedText } from '../controls/AnnouncedText';
import { AppModal } from '../controls/AppModal';
import { Button } from '../controls/Button';
import { DimLayer } from '../controls/DimLayer';
import { ModalSurface } from '../controls/ModalSurface';
import { FormRow } from '../forms/FormRow';
import { AccountEditHeading } from '../forms/KycSectionCard';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';

interface Props {
  visible?: boolean;
  title: string;
  /** The title stands beside the content. */
  inlineTitle?: boolean;
  children?: ReactNode;
  error?: string | null;
  /** A save is running: the dialog cannot be closed. */
  busy?: boolean;
  /** The save goes on without the dialog, so the back key and a tap beside the dialog close it even while `busy`. */
  allowBackWhileBusy?: boolean;
  /** Something that the action needs is still being read. */
  waiting?: boolean;
  disabled?: boolean;
  actionLabel?: string;
  onCancel: () => void;
  /** Called by "Huỷ bỏ" if that does more than close the dialog. A tap beside the dialog only closes it. */
  onGiveUp?: () => void;
  onSubmit: () => void;
  /** Replaces the whole dialog, with a result for example. */
  alternateContent?: ReactNode;
  onAlternateCancel?: () => void;
}

/** Dialog for the edit of one field. The caller closes it. */
export function AccountEditModalLayout({
  visible = true,
  title,
  inlineTitle = false,
  children,
  error,
  busy = false,
  allowBackWhileBusy = false,
  waiting,
  disabled = false,
  actionLabel = 'Lưu',
  onCancel,
  onGiveUp = onCancel,
  onSubmit,
  alternateContent,
  onAlternateCancel,
}: Props) {
  const staysOpen = busy && !allowBackWhileBusy;
  const onSystemBack = () => {
    if (alternateContent) onAlternateCancel?.();
    else if (!staysOpen) onCancel();
  };

  return (
    <AppModal aria-label={title} visible={visible} transparent animationType="fade" onRequestClose={onSystemBack}>
      {alternateContent || (
        <View style={styles.overlay}>
          <ModalSurface aria-modal style={styles.card}>
            <ScrollView bounces={false} keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
              {inlineTitle ? (
                <FormRow label={<AccountEditHeading title={title} />}>{children}</FormRow>
              ) : (
                <>
                  <AccountEditHeading title={title} />
                  {children}
                </>
              )}
              {error ? (
                <AnnouncedText role="alert" style={styles.error}>
                  {error}
                </AnnouncedText>
              ) : null}
              <View style={styles.actions}>
                <Button
                  modern
                  variant="neutral"
                  title="Huỷ bỏ"
                  disabled={busy}
                  onPress={onGiveUp}
                  style={styles.button}
                />
                <Button
                  modern
                  title={actionLabel}
                  loading={busy}
                  waiting={waiting}
                  disabled={disabled}
                  onPress={onSubmit}
                  style={styles.button}
                />
              </View>
            </ScrollView>
          </ModalSurface>
          <DimLayer disabled={staysOpen} onPress={onCancel} />
        </View>
      )}
    </AppModal>
  );
}

const styles = StyleSheet.create({
  overlay: { flex: 1, justifyContent: 'center', paddingHorizontal: 16 },
  card: { ...APP_SURFACE.card, overflow: 'hidden' },
  content: { padding: 20 },
  error: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.danger, marginTop: 8 },
  actions: { flexDirection: 'row', gap: 12, marginTop: 20 },
  button: { flex: 1, minHeight: 52 },
});
