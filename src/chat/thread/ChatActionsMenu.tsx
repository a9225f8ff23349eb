import { useRef, useState } from 'react';
import { ActivityIndicator, Keyboard, Pressable, StyleSheet, Text, View } from 'react-native';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { AppModal } from '@/ui/controls/AppModal';
import { DimLayer } from '@/ui/controls/DimLayer';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { APP_TEXT, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { SCREEN_HEADER_CONTROL_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, RADIUS, SPACING } from '@/ui/theme/tokens';

interface Props {
  /** The rider app draws the menu in its own style. */
  presentation?: 'rider';
  reported: boolean;
  reporting: boolean;
  /** Whether the contact can be blocked at all. */
  blockSupported: boolean;
  blockedByMe: boolean;
  blockBusy: boolean;
  onReport: () => void;
  onBlock: () => void;
}

/** The button at the end of a conversation's header, and the menu that it opens. */
export function ChatActionsMenu({ presentation, onReport, onBlock, ...state }: Props) {
  const { reported, reporting, blockSupported, blockedByMe, blockBusy } = state;
  const [isOpen, setIsOpen] = useState(false);
  const isChosen = useRef(false); // A second tap may hit an entry before the menu has closed.
  const isBusy = reporting || blockBusy;
  const isRider = presentation === 'rider';

  const open = () => {
    Keyboard.dismiss();
    isChosen.current = false;
    setIsOpen(true);
  };
  const close = () => setIsOpen(false);
  const choose = (action: () => void) => () => {
    if (isChosen.current) return;
    isChosen.current = true;
    close();
    action();
  };

  return (
    <>
      <Pressable
        role="button"
        aria-label="Lựa chọn hội thoại"
        aria-expanded={isOpen}
        aria-disabled={isBusy}
        aria-busy={isBusy}
        disabled={isBusy}
        onPress={open}
        style={({ pressed }) => [styles.trigger, pressed && PRESSED, isBusy && styles.dimmed]}
      >
        <AppIcon name="ellipsis-vertical" size={22} color={COLORS.onPrimary} />
      </Pressable>
      {isOpen && (
        <AppModal aria-label="Lựa chọn hội thoại" transparent animationType="fade" onRequestClose={close}>
          <View style={styles.page}>
            <ModalSurface maxWidth={360} style={[styles.card, isRider && styles.riderCard]}>
              <Text role="heading" style={[styles.heading, isRider && styles.riderHeading]}>
                Lựa chọn hội thoại
              </Text>
              <Entry
                icon={reported ? 'flag' : 'flag-outline'}
                title={reported ? 'Đã báo cáo' : 'Báo cáo hội thoại'}
                busy={reporting}
                disabled={reported}
                onPlate={isRider}
                onPress={choose(onReport)}
              />
              {blockSupported && (
                <Entry
                  icon={blockedByMe ? 'lock-open-outline' : 'ban-outline'}
                  title={blockedByMe ? 'Bỏ chặn liên hệ' : 'Chặn liên hệ'}
                  busy={blockBusy}
                  onPlate={isRider}
                  onPress={choose(onBlock)}
                />
              )}
              <Pressable
                role="button"
                onPress={close}
                style={({ pressed }) => [styles.close, pressed && styles.entryPressed]}
              >
                <Text style={[styles.closeText, isRider && styles.riderCloseText]}>Đóng</Text>
              </Pressable>
            </ModalSurface>
            <DimLayer onPress={close} />
          </View>
        </AppModal>
      )}
    </>
  );
}

interface EntryProps {
  icon: IconName;
  title: string;
  busy: boolean;
  disabled?: boolean;
  onPlate: boolean;
  onPress: () => void;
}

function Entry({ icon, title, busy, disabled = false, onPlate, onPress }: EntryProps) {
  const isOff = busy || disabled;
  const color = isOff ? COLORS.placeholder : COLORS.text;
  return (
    <Pressable
      role="button"
      aria-label={title}
      aria-disabled={isOff}
      aria-busy={busy}
      disabled={isOff}
      onPress={onPress}
      style={({ pressed }) => [styles.entry, pressed && styles.entryPressed]}
    >
      <View style={[styles.icon, onPlate && styles.plate]}>
        {busy ? <ActivityIndicator color={COLORS.primary} /> : <AppIcon name={icon} size={22} color={color} />}
      </View>
      <Text style={[styles.title, { color }]}>{title}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  trigger: { ...SCREEN_HEADER_CONTROL_STYLE, borderRadius: RADIUS.pill },
  dimmed: { opacity: 0.5 },
  page: { flex: 1, justifyContent: 'center' },
  card: { padding: SPACING.sm, borderRadius: 16, backgroundColor: COLORS.background },
  riderCard: { padding: SPACING.md, borderRadius: 24 },
  heading: { ...APP_TEXT.muted, paddingHorizontal: SPACING.md, paddingVertical: SPACING.sm },
  riderHeading: { ...APP_TEXT.heading, color: APP_UI.ink },
  entry: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    paddingHorizontal: SPACING.md,
    paddingVertical: SPACING.sm,
    borderRadius: RADIUS.button,
  },
  entryPressed: { backgroundColor: COLORS.control },
  icon: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center' },
  plate: { borderRadius: 18, backgroundColor: APP_UI.blueSoft },
  title: { ...APP_TEXT.body, flex: 1 },
  close: {
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    marginTop: SPACING.xs,
    borderRadius: RADIUS.button,
  },
  closeText: { ...APP_TEXT.body, fontWeight: '500', color: COLORS.muted },
  riderCloseText: { color: APP_UI.link },
});
