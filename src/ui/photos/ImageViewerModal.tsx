/*
 * Shows one picture in a modal over the whole screen, with buttons to retake, replace or delete it
 * where the caller passes a callback for that. The modal keeps no open state of its own: the
 * caller opens it through `visible` and `uri` and must clear one of them when `onClose` is called.
 * The picture part holds the load state, which goes from loading to shown or failed, and a retry
 * takes it back to loading. Retake, choose and delete call `onClose` first and run the caller's
 * action afterwards.
 */
import { useState } from 'react';
import { ActivityIndicator, type ImageSourcePropType, Pressable, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { retryBrokenPictures } from '@/platform/brokenPictures';
import { afterInteractions } from '@/platform/interactions';
import { AnnouncedText } from '../controls/AnnouncedText';
import { AppIcon, type IconName } from '../controls/AppIcon';
import { AppModal } from '../controls/AppModal';
import { HeaderTitleRow } from '../headers/HeaderTitleRow';
import { ACCOUNT_TYPOGRAPHY, PRESSED } from '../theme/appTheme';
import { SCREEN_HEADER_CONTROL_STYLE } from '../theme/screenLayout';
import { RADIUS } from '../theme/tokens';
import { EditableImagePreview } from './PhotoPreview';
import { Picture } from './Picture';

interface Props {
  visible: boolean;
  /**
   * Needed even when `imageSource` is given: without it nothing is drawn, and as the picture's key
   * it makes a new address start again at loading.
   */
  uri?: string | null;
  /** Shown instead of `uri`, for pictures that need the sign-in. */
  imageSource?: ImageSourcePropType;
  title?: string;
  onClose: () => void;
  onRetake?: () => void;
  onChooseImage?: () => void;
  /**
   * Becomes the remove button on the photo's own corner, not one of the buttons below. It appears
   * only once the photo has loaded and its size is known.
   */
  onDelete?: () => void;
}

/** One picture, full screen on black. */
export function ImageViewerModal({ visible, uri, imageSource, title, onClose, ...actions }: Props) {
  // Returning null unmounts the picture and drops its load state, so the next opening starts at
  // loading.
  if (!visible || !uri) return null;
  const { onRetake, onChooseImage, onDelete } = actions;
  const source = imageSource ?? { uri };

  // The camera or a dialog can open only after the viewer has left the screen.
  const closeAndThen = (action: () => void) => () => {
    // The action runs later than this call, so it must not read state that `onClose` clears. The
    // photo grid, for example, binds the selected photo into its callbacks before it empties its
    // selection.
    onClose();
    afterInteractions(action);
  };

  return (
    <AppModal aria-label={title || 'Ảnh'} transparent animationType="fade" onRequestClose={onClose}>
      <View style={styles.backdrop}>
        <SafeAreaView style={styles.page}>
          {title ? <HeaderTitleRow title={title} right={<CloseButton onPress={onClose} />} /> : null}
          <View style={styles.body}>
            <Pressable
              role="button"
              aria-label="Đóng ảnh"
              // With a title there is another close button.
              aria-hidden={Boolean(title)}
              tabIndex={title ? -1 : 0}
              onPress={onClose}
              style={StyleSheet.absoluteFill}
            />
            <ViewerPicture key={uri} source={source} onClose={onClose} onDelete={onDelete && closeAndThen(onDelete)} />
          </View>
          {onRetake || onChooseImage ? (
            <View style={styles.actions}>
              {onRetake ? (
                <ViewerAction
                  icon="camera-outline"
                  title="Chụp lại"
                  label="Chụp lại ảnh"
                  narrow={Boolean(onChooseImage)}
                  onPress={closeAndThen(onRetake)}
                />
              ) : null}
              {onChooseImage ? (
                <ViewerAction
                  icon="images-outline"
                  title="Chọn ảnh"
                  label="Chọn ảnh khác"
                  narrow={Boolean(onRetake)}
                  onPress={closeAndThen(onChooseImage)}
                />
              ) : null}
            </View>
          ) : null}
        </SafeAreaView>
      </View>
    </AppModal>
  );
}

function CloseButton({ onPress }: { onPress: () => void }) {
  return (
    <Pressable
      role="button"
      aria-label="Đóng ảnh"
      hitSlop={8}
      onPress={onPress}
      style={({ pressed }) => [SCREEN_HEADER_CONTROL_STYLE, pressed && PRESSED]}
    >
      <AppIcon name="close" size={26} color="#FFFFFF" />
    </Pressable>
  );
}

interface ViewerPictureProps {
  source: ImageSourcePropType;
  onClose: () => void;
  onDelete?: () => void;
}

/** The whole picture. A press on it closes the viewer, unless it hits a button. */
function ViewerPicture({ source, onClose, onDelete }: ViewerPictureProps) {
  const [state, setState] = useState<'loading' | 'shown' | 'failed'>('loading');

  // Leaving the picture out here is what makes the retry work: going back to loading mounts a new
  // one, which loads again.
  if (state === 'failed') {
    return (
      <View style={[styles.fill, styles.failed]} pointerEvents="box-none">
        <AnnouncedText style={styles.failure}>Chưa tải được ảnh.</AnnouncedText>
        <View style={styles.actions}>
          <ViewerAction icon="refresh" title="Thử lại" label="Thử lại" narrow onPress={() => setState('loading')} />
          <ViewerAction icon="close" title="Đóng" label="Đóng" narrow onPress={onClose} />
        </View>
      </View>
    );
  }
  const picture = {
    source,
    style: styles.fill,
    onLoad: () => {
      setState('shown');
      retryBrokenPictures(); // pictures behind the viewer may load now, too
    },
    onError: () => setState('failed'),
  };
  // Both branches close on a press, in different ways. With `onDelete` the preview must take
  // touches for its remove button, so it gets `onClose` itself. Without it the picture ignores
  // touches, and the press falls through to the closing area behind it.
  return (
    <View style={styles.fill} pointerEvents="box-none">
      {state === 'loading' ? (
        <ActivityIndicator size="large" color="#FFFFFF" style={[StyleSheet.absoluteFill, styles.spinner]} />
      ) : null}
      {onDelete ? (
        <EditableImagePreview {...picture} onPress={onClose} onRemove={onDelete} />
      ) : (
        <View style={styles.fill} pointerEvents="none">
          <Picture {...picture} />
        </View>
      )}
    </View>
  );
}

interface ViewerActionProps {
  icon: IconName;
  title: string;
  label: string;
  /**
   * Lowers the minimum width from 126 to 108, for buttons that stand in pairs. Two narrow ones
   * need 108 + 12 + 108 + 32 of padding = 260, two wide ones 296. A longer title still widens its
   * button, and the row then wraps.
   */
  narrow?: boolean;
  onPress: () => void;
}

function ViewerAction({ icon, title, label, narrow, onPress }: ViewerActionProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [styles.action, { minWidth: narrow ? 108 : 126 }, pressed && styles.actionPressed]}
    >
      <AppIcon name={icon} size={20} color="#FFFFFF" />
      <Text style={styles.actionText}>{title}</Text>
    </Pressable>
  );
}

/**
 * `actions` serves both the row below the picture and the buttons of the failed state. `spinner`
 * ignores touches so that a press during loading still closes the viewer.
 */
const styles = StyleSheet.create({
  backdrop: { flex: 1, backgroundColor: 'rgba(0,0,0,0.92)' },
  page: { flex: 1 },
  body: { flex: 1, margin: 16 },
  fill: { width: '100%', height: '100%' },
  spinner: { pointerEvents: 'none' },
  failed: { alignItems: 'center', justifyContent: 'center', gap: 16 },
  failure: { ...ACCOUNT_TYPOGRAPHY.body, color: '#FFFFFF', textAlign: 'center' },
  actions: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: 12,
    paddingHorizontal: 16,
    paddingBottom: 16,
  },
  action: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    paddingHorizontal: 16,
    borderRadius: RADIUS.button,
    backgroundColor: 'rgba(255,255,255,0.16)',
  },
  actionPressed: { backgroundColor: 'rgba(255,255,255,0.28)' },
  actionText: { ...ACCOUNT_TYPOGRAPHY.action, color: '#FFFFFF' },
});
