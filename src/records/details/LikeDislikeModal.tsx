/*
 * Puts `LikeDislikeForm` into a dialog that closes by its button, by the dimmed layer or by the
 * system's own request. All three ways go through one `close`, which does nothing while the form
 * reports that it is submitting. `Dialog` is mounted only while `visible`, and so the form loses
 * its state on closing.
 */
import { type ComponentProps, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { LikeDislikeForm } from '@/rides/tripSheet/LikeDislikeForm';
import { AppIcon } from '@/ui/controls/AppIcon';
import { AppModal } from '@/ui/controls/AppModal';
import { DimLayer } from '@/ui/controls/DimLayer';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { HeaderTitleRow } from '@/ui/headers/HeaderTitleRow';
import { APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { SCREEN_HEADER_CONTROL_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';

const CLOSE_LABEL = 'Để sau và đóng đánh giá';

/**
 * Takes the props of the form as well and hands them on. `onSubmittingChange` is the exception:
 * the modal sets its own.
 */
interface Props extends ComponentProps<typeof LikeDislikeForm> {
  visible: boolean;
  title?: string;
  subtitle?: string;
  /** The rider closes the dialog. Not called while their rating is being sent. */
  onClose: () => void;
}

/** The rating form as a dialog. It starts anew each time it opens. */
export function LikeDislikeModal({ visible, title = 'Đánh giá', onClose, ...dialog }: Props) {
  // Lives outside `Dialog` and so outlasts it. The form has to report `false` when the sending
  // ends, or `close` would stay blocked, even at the next opening.
  const [submitting, setSubmitting] = useState(false);
  const close = () => {
    if (!submitting) onClose();
  };
  return (
    <AppModal transparent visible={visible} animationType="fade" aria-label={title} onRequestClose={close}>
      {visible && <Dialog {...dialog} title={title} onClose={close} onSubmittingChange={setSubmitting} />}
    </AppModal>
  );
}

function Dialog({ title, subtitle, onClose, ...form }: Omit<Props, 'visible'> & { title: string }) {
  const insets = useSafeAreaInsets();
  // At least 20 on either side, and more where the inset is larger: insets of 47 and 0 give 47
  // above and 20 below.
  const edges = { paddingTop: Math.max(20, insets.top), paddingBottom: Math.max(20, insets.bottom) };
  return (
    <View style={[styles.screen, edges]}>
      <ModalSurface aria-modal maxWidth={420} style={styles.card}>
        <HeaderTitleRow
          title={title}
          titleColor={APP_UI.ink}
          subtitle={subtitle}
          style={styles.header}
          right={
            <Pressable
              role="button"
              aria-label={CLOSE_LABEL}
              onPress={onClose}
              style={({ pressed }) => [SCREEN_HEADER_CONTROL_STYLE, pressed && PRESSED]}
            >
              <AppIcon name="close" size={22} color={APP_UI.muted} />
            </Pressable>
          }
        />
        <LikeDislikeForm scrollable {...form} />
      </ModalSurface>
      <DimLayer label={CLOSE_LABEL} onPress={onClose} />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center' },
  card: { overflow: 'hidden', backgroundColor: APP_UI.white },
  header: { paddingVertical: SPACING.md },
});
