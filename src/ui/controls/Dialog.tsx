import type { ComponentProps, ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { APP_SURFACE, APP_TEXT, APP_UI } from '../theme/appTheme';
import { SPACING } from '../theme/tokens';
import { AppIcon, type IconName } from './AppIcon';
import { AppModal } from './AppModal';
import { Button } from './Button';
import { DimLayer } from './DimLayer';
import { ModalSurface } from './ModalSurface';

interface Props {
  visible: boolean;
  title: string;
  icon?: IconName;
  maxWidth?: number;
  /** What the user can answer, from left to right. */
  answers: readonly Pick<ComponentProps<typeof Button>, 'title' | 'variant' | 'loading' | 'disabled' | 'onPress'>[];
  /** The user closes the dialog without an answer, by the back button or a tap beside the card. */
  onClose: () => void;
  /** The text between title and answers. */
  children: ReactNode;
}

/** A question in the middle of the screen, for which an alert is too plain. */
export function Dialog({ visible, title, icon, maxWidth = 420, answers, onClose, children }: Props) {
  return (
    <AppModal transparent visible={visible} animationType="fade" aria-label={title} onRequestClose={onClose}>
      <View style={styles.screen}>
        <ModalSurface maxWidth={maxWidth} aria-modal style={styles.card}>
          <ScrollView bounces={false} style={styles.scroll} contentContainerStyle={styles.body}>
            {icon && (
              <View style={[APP_SURFACE.iconTile, styles.icon]}>
                <AppIcon name={icon} size={22} color={APP_UI.blue} />
              </View>
            )}
            <Text role="heading" style={styles.title}>
              {title}
            </Text>
            {children}
          </ScrollView>
          <View style={styles.answers}>
            {answers.map((answer) => (
              <Button key={answer.title} {...answer} style={styles.answer} />
            ))}
          </View>
        </ModalSurface>
        <DimLayer onPress={onClose} />
      </View>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', padding: SPACING.lg },
  card: { maxHeight: '85%', backgroundColor: APP_UI.white },
  scroll: { flexShrink: 1, flexGrow: 0 },
  body: { gap: SPACING.md, padding: SPACING.lg },
  icon: { alignSelf: 'center' },
  title: { ...APP_TEXT.heading, textAlign: 'center' },
  answers: { flexDirection: 'row', gap: SPACING.md, padding: SPACING.lg, paddingTop: 0 },
  answer: { flex: 1 },
});
