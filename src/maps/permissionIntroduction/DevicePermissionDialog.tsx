/*
 * Draws the modal in which the user reads why permissions are needed and answers with continue or
 * later. The outer component owns the modal window and its dark backdrop, while Card lays out the
 * heading, the scrolling list of items and the two buttons. Neither keeps any state: visibility
 * and the given answer come in as props, and presses go out through callbacks. An answer therefore
 * changes the buttons first, and the dialog goes away only when the parent sets `visible` to
 * false.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaFrame } from 'react-native-safe-area-context';
import { AppIcon } from '@/ui/controls/AppIcon';
import { AppModal } from '@/ui/controls/AppModal';
import { Button } from '@/ui/controls/Button';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { PermissionIntroItem } from './introductionTexts';

interface Props {
  visible: boolean;
  description: string;
  items: PermissionIntroItem[];
  /** Shown below the item "location". */
  locationSettingsHint?: string;
  /** The user's answer. The dialog stays open until the system's prompts are answered, too. */
  choice: 'continue' | 'later' | null;
  /** The dialog is on screen. */
  onShow: () => void;
  onContinue: () => void;
  /**
   * Also runs on the modal's own close request, so leaving the dialog that way counts as "later".
   * The disabled buttons don't cover that path: the caller has to ignore a second answer.
   */
  onLater: () => void;
}

/** Explains which permissions the app needs, and why. */
export function DevicePermissionDialog({ visible, onShow, onLater, ...card }: Props) {
  return (
    <AppModal
      permissionIntroduction
      aria-label="Yêu cầu cấp quyền"
      transparent
      animationType="fade"
      visible={visible}
      onShow={onShow}
      onRequestClose={onLater}
    >
      <View style={styles.backdrop}>
        <Card {...card} onLater={onLater} />
      </View>
    </AppModal>
  );
}

/**
 * Once `choice` is set, neither button can answer again: "continue" shows a spinner on its button
 * and disables the other, "later" disables both.
 */
function Card({
  description,
  items,
  locationSettingsHint,
  choice,
  onContinue,
  onLater,
}: Omit<Props, 'visible' | 'onShow'>) {
  // The card takes at most 85% of the frame, so 680 of a height of 800. Beyond that the list of
  // items scrolls.
  const { height } = useSafeAreaFrame();
  return (
    <ModalSurface
      aria-modal
      accessibilityViewIsModal
      maxWidth={500}
      style={[styles.card, { maxHeight: 0.85 * height }]}
    >
      <View style={styles.heading}>
        <AppIcon name="shield-checkmark-outline" size={24} />
        <Text role="heading" style={styles.title}>
          Yêu cầu cấp quyền
        </Text>
      </View>
      <ScrollView style={styles.body} contentContainerStyle={styles.content}>
        <Text style={APP_TEXT.body}>{description}</Text>
        {items.map((item) => (
          <View key={item.key} style={styles.item}>
            <View style={APP_SURFACE.iconTile}>
              <AppIcon name={item.icon} size={20} />
            </View>
            <View style={styles.texts}>
              <Text style={styles.itemTitle}>{item.title}</Text>
              <Text style={styles.itemText}>{item.description}</Text>
              {item.key === 'location' && locationSettingsHint && (
                <Text style={styles.itemText}>{locationSettingsHint}</Text>
              )}
            </View>
          </View>
        ))}
      </ScrollView>
      <View style={styles.buttons}>
        <Button
          modern
          variant="neutral"
          title="Để sau"
          disabled={choice !== null}
          onPress={onLater}
          style={styles.button}
        />
        <Button
          modern
          title="Tiếp tục"
          loading={choice === 'continue'}
          disabled={choice === 'later'}
          onPress={onContinue}
          style={styles.button}
        />
      </View>
    </ModalSurface>
  );
}

/**
 * `body` may shrink but not grow: short texts give a low card, and long ones scroll between the
 * heading and the buttons, which stay in view.
 */
const styles = StyleSheet.create({
  backdrop: { flex: 1, justifyContent: 'center', backgroundColor: 'rgba(0,0,0,0.48)' },
  card: { backgroundColor: APP_UI.white, paddingVertical: SPACING.xl },
  heading: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingHorizontal: SPACING.xl },
  title: { ...ACCOUNT_TYPOGRAPHY.title, flex: 1, fontSize: 18, color: COLORS.text },
  body: { flexGrow: 0, flexShrink: 1, marginVertical: SPACING.lg },
  content: { gap: SPACING.lg, paddingHorizontal: SPACING.xl },
  item: { flexDirection: 'row', gap: SPACING.md },
  texts: { flex: 1, gap: 2 },
  itemTitle: { ...ACCOUNT_TYPOGRAPHY.title, color: COLORS.text },
  itemText: { ...ACCOUNT_TYPOGRAPHY.caption, fontSize: 14, lineHeight: 20, color: COLORS.muted },
  buttons: { flexDirection: 'row', gap: SPACING.md, paddingHorizontal: SPACING.xl },
  button: { flex: 1 },
});
