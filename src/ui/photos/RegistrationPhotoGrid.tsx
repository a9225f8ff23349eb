/*
 * Draws the photo slots of a form as rows and turns taps into calls to the caller, who owns the
 * list of photos. The slots are derived from the props on each render. The only things kept here
 * are the photo open in the viewer and a note of which slots show their fallback address. Each
 * handler compares its photo with the newest props before it acts, because the list may have
 * changed since the tap or since the viewer opened.
 */
import { memo, type ReactNode, useRef, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { useLatest } from '@/platform/useLatest';
import { AnnouncedText } from '../controls/AnnouncedText';
import { AppIcon } from '../controls/AppIcon';
import { RequiredMark } from '../forms/FormRow';
import { ACCOUNT_TYPOGRAPHY, APP_TEXT, APP_UI } from '../theme/appTheme';
import { COLORS, RADIUS } from '../theme/tokens';
import { ImageViewerModal } from './ImageViewerModal';
import { PhotoPreview, photoSource } from './PhotoPreview';
import { type PhotoGridRules, type PhotoSlot, photoGridError, photoSlots } from './photoSlots';

/**
 * `uris`, `itemLabels` and `fallbackUris` are parallel lists: the same index means the same slot
 * in each, and `onReplace` and `onRemove` report that index.
 */
interface Props extends PhotoGridRules {
  /** The group's name for screen readers. Without it, `label` is used. */
  accessibilityLabel?: string;
  /** A second address for each slot, tried once if the first one does not load. */
  fallbackUris?: readonly (string | null | undefined)[];
  /** The session's token, for photos that only signed-in people may see. It is sent only to our own server. */
  token?: string | null;
  /** A tap on a photo replaces it, and a link below shows it. */
  tapToReplace?: boolean;
  /**
   * Stronger than `readOnly`: it blocks viewing as well as changing, while a read-only grid still
   * opens its photos.
   */
  disabled?: boolean;
  hint?: string;
  hideRowDividers?: boolean;
  hideLastDivider?: boolean;
  /** Heading of the first row. */
  children?: ReactNode;
  /** Called instead of `onReplace` for an empty grid with one unnamed slot. */
  onAdd?: () => void;
  onReplace?: (index: number) => void;
  onRemove?: (index: number) => void;
}

/**
 * A photo is known by its place and its address together. The index alone could point to another
 * photo once the list has changed.
 */
type Photo = Pick<PhotoSlot, 'index' | 'uri'>;

/** Photo slots of a form, one per row. The caller takes, uploads and removes the photos and passes the new list. */
export const RegistrationPhotoGrid = memo(function RegistrationPhotoGrid(props: Props) {
  const { uris, itemLabels, fallbackUris, token, readOnly, disabled, loading, error, children } = props;
  const slots = photoSlots(props);

  // A viewer action runs after the viewer has closed. By then the caller may have passed another list.
  const newest = useLatest(props);

  // `uri` is the address in the caller's list and serves to recognise the photo. `shownUri` is the
  // one the viewer loads, which may be the fallback.
  const [selection, setSelection] = useState<(Photo & { shownUri: string }) | null>(null);
  // Worked out on each render, so the viewer closes by itself as soon as the list holds another
  // address at that index.
  const selected = selection && uris[selection.index] === selection.uri ? selection : null;
  // A ref, because it is read only when the viewer opens and a change needs no new render. Entries
  // are not removed. `view` ignores those that no longer match.
  const fallbacksInUse = useRef(new Map<number, { uri: string; fallbackUri: string }>());

  const isCurrent = ({ index, uri }: Photo) => {
    const now = newest.current;
    // Example: 'a' was opened at index 0 of ['a', 'b'], and the list is now ['b']. Index 0 holds
    // 'b', so a late delete of 'a' does nothing instead of removing 'b'. A missing entry counts as
    // '', which lets an empty slot beyond the end of the list match.
    return !now.disabled && !now.loading && (now.uris[index] ?? '') === uri;
  };
  const canChange = (photo: Photo) => !newest.current.readOnly && isCurrent(photo);

  // Also called from the viewer after its selection is cleared, so the photo comes in as an
  // argument. The callback, too, is taken from the newest props.
  const replace = (photo: Photo) => {
    if (canChange(photo)) newest.current.onReplace?.(photo.index);
  };
  const remove = (photo: Photo) => {
    if (canChange(photo)) newest.current.onRemove?.(photo.index);
  };
  const add = (slot: PhotoSlot) => {
    // With `maxImages` 1 and no labels, slot 0 gives 0 >= 0, and the tap goes to `onAdd`. With one
    // label, 0 >= 1 is false, and it goes to `onReplace(0)`.
    const isOnlySlot = props.maxImages <= 1 && slot.index >= (itemLabels?.length ?? 0);
    if (!isOnlySlot) replace(slot);
    else if (canChange(slot)) newest.current.onAdd?.();
  };
  const view = ({ index, uri }: Photo) => {
    // `isCurrent` and not `canChange`, because a read-only photo may still be viewed.
    if (!isCurrent({ index, uri })) return;
    const inUse = fallbacksInUse.current.get(index);
    // Opens the viewer at the address that worked in the tile, so the failed one is not tried
    // again. The note counts only while the slot still has the same address and the caller still
    // offers the same fallback.
    const showsFallback = inUse?.uri === uri && inUse.fallbackUri === newest.current.fallbackUris?.[index];
    setSelection({ index, uri, shownUri: showsFallback ? inUse.fallbackUri : uri });
  };

  const isReplacedByTap = Boolean(props.tapToReplace) && !readOnly;
  const press = (slot: PhotoSlot) => {
    if (!slot.uri) add(slot);
    else if (isReplacedByTap) replace(slot);
    else view(slot);
  };

  const groupName = props.accessibilityLabel ?? props.label;
  // Example for the group 'Hóa đơn' with three slots: the empty second one reads 'Chụp Hóa đơn ·
  // ảnh 2'. If it has a photo and the label 'Mặt sau', it reads 'Xem Hóa đơn · Mặt sau'. The
  // number is left out when only one photo is allowed.
  const tileLabel = ({ index, uri }: PhotoSlot) => {
    const verb = uri ? (isReplacedByTap ? 'Cập nhật' : 'Xem') : 'Chụp';
    const number = props.maxImages === 1 ? '' : ` · ảnh ${index + 1}`;
    return `${verb} ${groupName}${itemLabels?.[index] ? ` · ${itemLabels[index]}` : number}`;
  };

  return (
    <View>
      {slots.length === 0 ? children : null}
      {slots.map((slot) => {
        const isFirst = slot.index === 0;
        // The children take the place of the first slot's title, unless that slot has a label of
        // its own. Then both are shown.
        const hasHeading = isFirst && Boolean(children) && !itemLabels?.[0];
        // Counts on slots numbered from 0 without gaps: of three, the last has index 2.
        const isLast = slot.index === slots.length - 1;
        const hasDivider = !props.hideRowDividers && !(isLast && props.hideLastDivider);
        return (
          <View key={slot.index} style={[styles.row, hasDivider && styles.divided]}>
            <View style={[styles.texts, props.tapToReplace && styles.textsAboveLink]}>
              {isFirst ? children : null}
              {hasHeading || !slot.title ? null : (
                <Text style={styles.title}>
                  {slot.title}
                  <RequiredMark required={slot.required} keepWithLabel />
                </Text>
              )}
              {slot.isExtra ? <Text style={styles.hint}>Thêm ảnh</Text> : null}
              {isFirst && props.hint ? <Text style={styles.hint}>{props.hint}</Text> : null}
            </View>
            <View style={styles.photo}>
              <PhotoTile
                slot={slot}
                label={tileLabel(slot)}
                disabled={Boolean(disabled || loading || (readOnly && !slot.uri))}
                onPress={() => press(slot)}
              >
                <PhotoPreview
                  uri={slot.uri}
                  fallbackUri={fallbackUris?.[slot.index] ?? undefined}
                  token={token}
                  disabled={disabled || loading}
                  removeLabel={`Xóa ${groupName} · ${slot.caption || `ảnh ${slot.index + 1}`}`}
                  onRemove={readOnly ? undefined : () => remove(slot)}
                  onFallback={(fallbackUri) => fallbacksInUse.current.set(slot.index, { uri: slot.uri, fallbackUri })}
                />
              </PhotoTile>
              {props.tapToReplace ? (
                <ViewLink
                  label={`Xem ảnh ${groupName} ${slot.index + 1}`}
                  hidden={!slot.uri}
                  disabled={Boolean(disabled || loading)}
                  onPress={() => view(slot)}
                />
              ) : null}
            </View>
          </View>
        );
      })}
      {error ? <AnnouncedText style={styles.error}>{photoGridError(props)}</AnnouncedText> : null}
      <ImageViewerModal
        visible={selected !== null}
        uri={selected?.shownUri}
        imageSource={selected ? photoSource(selected.shownUri, token) : undefined}
        title={selected ? itemLabels?.[selected.index] : undefined}
        onClose={() => setSelection(null)}
        onRetake={selected && !readOnly && !disabled ? () => replace(selected) : undefined}
        onDelete={selected && !readOnly && !disabled ? () => remove(selected) : undefined}
      />
    </View>
  );
});

interface PhotoTileProps {
  slot: PhotoSlot;
  label: string;
  /**
   * Also true for an empty slot of a read-only grid, where there is nothing to view or add.
   */
  disabled: boolean;
  onPress: () => void;
  /** The photo of a filled slot. It is drawn over the button and lets presses through. */
  children: ReactNode;
}

function PhotoTile({ slot, label, disabled, onPress, children }: PhotoTileProps) {
  // Kept here because the photo lies beside the button, not inside it. The button's own pressed
  // style would not dim the photo, so the whole tile is dimmed instead.
  const [pressed, setPressed] = useState(false);
  return (
    <View
      style={[
        styles.tile,
        !slot.uri && styles.emptyTile,
        slot.missing && styles.missingTile,
        pressed && styles.pressed,
      ]}
    >
      <Pressable
        role="button"
        aria-label={label}
        aria-busy={slot.busy}
        disabled={disabled}
        onPress={onPress}
        onPressIn={() => setPressed(true)}
        onPressOut={() => setPressed(false)}
        style={styles.tileButton}
      >
        {slot.uri || slot.busy ? null : (
          <AppIcon name="add" size={28} color={slot.missing ? COLORS.danger : COLORS.primary} />
        )}
      </Pressable>
      {slot.uri ? children : null}
      {slot.busy ? (
        <View style={styles.busy} pointerEvents="none">
          <ActivityIndicator size="small" color={COLORS.primary} />
        </View>
      ) : null}
    </View>
  );
}

interface ViewLinkProps {
  label: string;
  /** Invisible, but still there, so that the rows do not jump when a photo arrives. */
  hidden: boolean;
  disabled: boolean;
  onPress: () => void;
}

/**
 * A hidden link is also disabled, since being transparent alone would not stop presses. The touch
 * area is not widened at the top, where the photo's tile is.
 */
function ViewLink({ label, hidden, disabled, onPress }: ViewLinkProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-hidden={hidden}
      disabled={disabled || hidden}
      onPress={onPress}
      hitSlop={{ left: 8, right: 8, bottom: 8 }}
      style={({ pressed }) => [styles.viewLink, hidden && styles.hidden, pressed && styles.pressed]}
    >
      <Text style={styles.viewLinkText}>Xem ảnh</Text>
    </Pressable>
  );
}

const TILE = 128; // large enough to see whether the photo can be read
/**
 * Shared by the link and the margin under the texts. The photo column is 128 + 40 high, and the
 * same 40 below the texts centres them on the tile alone.
 */
const VIEW_LINK_HEIGHT = 40;

/**
 * The busy circle is placed from inside the tile's border of 1: 128 / 2 - 17 = 47, and 47 + 16 =
 * 63 is the middle of the inner 126. The button's corner radius is 1 smaller for the same border.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 16, paddingVertical: 12 },
  divided: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: COLORS.border },
  texts: { flex: 1, gap: 4 },
  textsAboveLink: { marginBottom: VIEW_LINK_HEIGHT }, // level with the photo
  title: { ...APP_TEXT.body },
  hint: { ...ACCOUNT_TYPOGRAPHY.caption, color: APP_UI.muted },
  photo: { alignItems: 'center' },
  tile: {
    width: TILE,
    height: TILE,
    borderWidth: 1,
    borderColor: COLORS.border,
    borderRadius: RADIUS.button,
    backgroundColor: COLORS.surfaceSubtle,
    overflow: 'hidden',
  },
  emptyTile: { borderStyle: 'dashed', borderColor: COLORS.borderStrong },
  missingTile: { borderColor: COLORS.danger },
  pressed: { opacity: 0.75 },
  tileButton: {
    ...StyleSheet.absoluteFill,
    borderRadius: RADIUS.button - 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  busy: {
    position: 'absolute',
    left: TILE / 2 - 17,
    top: TILE / 2 - 17,
    width: 32,
    height: 32,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255,255,255,0.92)',
  },
  viewLink: { minHeight: VIEW_LINK_HEIGHT, alignItems: 'center', justifyContent: 'center' },
  hidden: { opacity: 0 },
  viewLinkText: { ...ACCOUNT_TYPOGRAPHY.caption, fontWeight: '500', color: COLORS.primary },
  error: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.danger, marginTop: 8 },
});
