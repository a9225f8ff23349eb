import { useState } from 'react';
import {
  ActivityIndicator,
  type ImageSourcePropType,
  Pressable,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { pausePresses } from '@/platform/pressPause';
import { AppIcon } from '../controls/AppIcon';
import { type ImageSource, privateImageSource } from '../images/mediaSources';
import { useBrokenPicture } from '../images/useBrokenPicture';
import { COLORS } from '../theme/tokens';
import { Picture, type PictureSize } from './Picture';

interface PhotoPreviewProps {
  uri: string;
  /** Tried once if the first address does not load. */
  fallbackUri?: string;
  token?: string | null;
  /** The preview now shows the fallback address. */
  onFallback?: (uri: string) => void;
  onRemove?: () => void;
  removeLabel?: string;
  disabled?: boolean;
}

/** The photo of a filled slot. It is loaded anew when its address, its fallback or the token changes. */
export function PhotoPreview(props: PhotoPreviewProps) {
  const { uri, fallbackUri = '', token } = props;
  return <PreviewAttempt key={[uri, fallbackUri, token].join('\n')} {...props} />;
}

function PreviewAttempt({ uri, fallbackUri, token, onFallback, ...remove }: PhotoPreviewProps) {
  const [shownUri, setShownUri] = useState(uri);
  const { isBroken, onError } = useBrokenPicture(shownUri);
  // "missing" lasts from a failure until the photo is shown, because a new attempt may take long.
  const [state, setState] = useState<'loading' | 'shown' | 'missing'>('loading');

  const fail = () => {
    if (!fallbackUri || shownUri === fallbackUri) {
      setState('missing');
      return onError();
    }
    setShownUri(fallbackUri);
    onFallback?.(fallbackUri);
  };

  return (
    <View style={styles.fill} pointerEvents="box-none">
      {state === 'loading' ? (
        <ActivityIndicator size="small" color={COLORS.primary} style={[StyleSheet.absoluteFill, styles.spinner]} />
      ) : null}
      {isBroken ? null : (
        <EditableImagePreview
          source={photoSource(shownUri, token)}
          onLoad={() => setState('shown')}
          onError={fail}
          style={styles.fill}
          {...remove}
        />
      )}
      {state === 'missing' ? (
        <View style={StyleSheet.absoluteFill} pointerEvents="box-none">
          <View style={[styles.fill, styles.failed]} pointerEvents="none">
            <AppIcon name="image-outline" size={26} color={COLORS.muted} />
          </View>
          {remove.onRemove ? (
            <PhotoRemoveButton onPress={remove.onRemove} disabled={remove.disabled} label={remove.removeLabel} />
          ) : null}
        </View>
      ) : null}
    </View>
  );
}

/** Photos on the phone itself need no token. */
export const photoSource = (uri: string, token?: string | null): ImageSource =>
  /^https?:/.test(uri) ? privateImageSource(token, uri) : { uri };

interface EditableImagePreviewProps {
  source: ImageSourcePropType;
  /** Only for touch. A button beside the photo must do the same, for screen readers and keyboards. */
  onPress?: () => void;
  onRemove?: () => void;
  onLoad?: () => void;
  onError?: () => void;
  disabled?: boolean;
  removeLabel?: string;
  style?: StyleProp<ViewStyle>;
}

/** A whole photo fitted into a frame, with the remove button on the photo's own corner. */
export function EditableImagePreview({
  source,
  onPress,
  onRemove,
  onLoad,
  onError,
  disabled = false,
  removeLabel,
  style,
}: EditableImagePreviewProps) {
  const identity = sourceIdentity(source);
  const [frame, setFrame] = useState<PictureSize | null>(null);
  const [photo, setPhoto] = useState<(PictureSize & { identity: string }) | null>(null);
  const shown = frame && photo?.identity === identity ? fitted(photo, frame) : null;

  const picture = (
    <Picture
      source={source}
      style={styles.fill}
      onError={onError}
      onLoad={(size) => {
        if (isRealSize(size)) setPhoto({ ...size, identity });
        onLoad?.();
      }}
    />
  );

  return (
    <View
      style={[styles.frame, style]}
      pointerEvents="box-none"
      onLayout={({ nativeEvent }) => setFrame(nativeEvent.layout)}
    >
      <View style={shown ?? styles.fill} pointerEvents="box-none">
        {onPress ? (
          <Pressable aria-hidden tabIndex={-1} disabled={disabled} onPress={onPress} style={styles.fill}>
            {picture}
          </Pressable>
        ) : (
          <View style={styles.fill} pointerEvents="none">
            {picture}
          </View>
        )}
        {shown && onRemove ? <PhotoRemoveButton onPress={onRemove} disabled={disabled} label={removeLabel} /> : null}
      </View>
    </View>
  );
}

interface PhotoRemoveButtonProps {
  onPress: () => void;
  disabled?: boolean;
  label?: string;
}

/** Must stand beside the control that shows the photo, not inside it, so that screen readers reach both. */
export function PhotoRemoveButton({ onPress, disabled = false, label = 'Xóa ảnh' }: PhotoRemoveButtonProps) {
  const remove = () => {
    pausePresses(); // a second tap would press what appears in place of the photo, usually the camera
    onPress();
  };
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={remove}
      hitSlop={4}
      style={({ pressed }) => [styles.remove, (pressed || disabled) && styles.removeDimmed]}
    >
      <View style={styles.removeBadge}>
        <AppIcon name="close" size={16} color="#FFFFFF" />
      </View>
    </Pressable>
  );
}

function sourceIdentity(source: ImageSourcePropType): string {
  if (typeof source !== 'object') return String(source);
  return 'length' in source ? source.map(({ uri }) => uri).join('|') : (source.uri ?? '');
}

const isRealSize = ({ width, height }: PictureSize) =>
  Number.isFinite(width) && Number.isFinite(height) && width > 0 && height > 0;

function fitted(photo: PictureSize, frame: PictureSize): PictureSize {
  const scale = Math.min(frame.width / photo.width, frame.height / photo.height);
  return { width: photo.width * scale, height: photo.height * scale };
}

const styles = StyleSheet.create({
  fill: { width: '100%', height: '100%' },
  frame: { alignItems: 'center', justifyContent: 'center' },
  spinner: { pointerEvents: 'none' },
  failed: { alignItems: 'center', justifyContent: 'center' },
  remove: {
    position: 'absolute',
    top: 0,
    right: 0,
    width: 44,
    height: 44,
    maxWidth: '100%',
    maxHeight: '100%',
    alignItems: 'flex-end',
    padding: 4,
  },
  removeDimmed: { opacity: 0.5 },
  removeBadge: {
    width: 24,
    height: 24,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(23,33,55,0.78)',
  },
});
