import { StyleSheet } from 'react-native';
import { ACCOUNT_TYPOGRAPHY } from '../theme/appTheme';
import { COLORS, RADIUS } from '../theme/tokens';

/** What decides the slots of a photo grid. */
export interface PhotoGridRules {
  label: string;
  showLabel?: boolean;
  /** One address per slot; an empty text is an empty slot. */
  uris: readonly (string | null | undefined)[];
  itemLabels?: readonly string[];
  minImages?: number;
  maxImages: number;
  /** Whether the required slots are marked. */
  required?: boolean;
  /** Pages of one document: the filled slots, and an empty one to add another page. */
  optionalPages?: boolean;
  readOnly?: boolean;
  loading?: boolean;
  /** The slot being filled while `loading`. */
  loadingIndex?: number;
  /** Marks the missing photos and shows this text below the rows. With `true`, the grid uses a text of its own. */
  error?: string | boolean | null;
}

export interface PhotoSlot {
  index: number;
  uri: string;
  title: string;
  /** The name of the photo on its remove button. Empty if the photo has only a number. */
  caption: string;
  required: boolean;
  missing: boolean;
  busy: boolean;
  /** An empty slot beyond the named and required ones. */
  isExtra: boolean;
}

const NUMBERED_PHOTO = /^(?:(?:ảnh|hình)\s*(?:(?:bổ\s*sung|số|thứ|thêm)\s*)?\d+|\d+\s*(?:\/\s*\d+\s*)?(?:ảnh|hình))$/i;

/** The name of a photo, or an empty text if it is only a number ("Ảnh 2", "1/3 hình"). */
export function photoCaption(text?: string | null): string {
  const caption = text?.trim() ?? '';
  return NUMBERED_PHOTO.test(caption.normalize('NFC')) ? '' : caption;
}

export function photoSlots(grid: PhotoGridRules): PhotoSlot[] {
  const { uris, itemLabels = [], minImages = 0, maxImages, optionalPages, readOnly } = grid;
  const single = maxImages === 1;
  const filled = filledPhotoCount(uris);
  const lastFilled = uris.findLastIndex(Boolean);
  const allNamedRequired = itemLabels.length > 0 && itemLabels.length === minImages;
  const count = optionalPages
    ? Math.max(lastFilled + 1, readOnly ? 0 : Math.min(lastFilled + 2, maxImages))
    : Math.max(uris.length, itemLabels.length, readOnly ? 0 : maxImages);
  const addresses = Array.from({ length: count }, (_, index) => uris[index] ?? '');
  const busyIndex = grid.loadingIndex ?? Math.max(0, addresses.indexOf(''));

  const isRequired = (index: number) => {
    if (allNamedRequired) return index < itemLabels.length;
    return itemLabels.length === 0 && index < Math.max(1, minImages);
  };
  const isMissing = (index: number) =>
    allNamedRequired ? index < itemLabels.length : index === 0 && filled < minImages;

  return addresses.map((uri, index) => {
    const required = Boolean(grid.required) && isRequired(index);
    const ownLabel = single ? (grid.showLabel === false ? '' : grid.label) : itemLabels[index];
    const caption = photoCaption(ownLabel);
    const numbered = single ? (index === 0 ? photoCaption(grid.label) : '') : `Ảnh ${index + 1}`;
    const page = uri || required ? `Trang ${index + 1}` : 'Thêm trang nếu cần';
    return {
      index,
      uri,
      title: optionalPages ? page : itemLabels[index]?.trim() || caption || numbered,
      caption,
      required,
      missing: !uri && Boolean(grid.error) && isMissing(index),
      busy: Boolean(grid.loading) && index === busyIndex,
      isExtra: !uri && !single && !optionalPages && index >= itemLabels.length && !required,
    };
  });
}

/** The text that the grid shows below its rows while `error` is set. */
export function photoGridError({ uris, itemLabels, maxImages, error }: PhotoGridRules): string {
  if (typeof error === 'string') return error;
  if (filledPhotoCount(uris) > maxImages) return `Tối đa ${maxImages} ảnh.`;
  return itemLabels?.length ? 'Thêm ảnh ở các vị trí còn thiếu.' : 'Thêm ảnh còn thiếu.';
}

const filledPhotoCount = (uris: PhotoGridRules['uris']) => uris.filter(Boolean).length;

/** Two photos side by side, for photo lists outside the grid. */
export const PHOTO_GRID_STYLES = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 10 },
  cell: { width: '48%' },
  tile: {
    aspectRatio: 1.5,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: COLORS.border,
    borderRadius: RADIUS.button,
    overflow: 'hidden',
    backgroundColor: COLORS.surfaceSubtle,
  },
  image: { width: '100%', height: '100%' },
  caption: { ...ACCOUNT_TYPOGRAPHY.caption, marginTop: 6, color: COLORS.muted },
});
