/*
 * Draws one profile field as a row and decides how it can be edited. The props are first reduced
 * to a few flags and one review status, from which the label, the content, the mark and the end
 * control are built. A row with its own screen editor becomes one large button with a composed
 * spoken name; any other row is a plain view, with a pencil button if it is edited in place. The
 * draft, the saving and the open or closed state belong to the parent, which gets the changes
 * through `onChangeText` and `onEdit`.
 */
import type { ReactNode } from 'react';
import { type KeyboardTypeOptions, Pressable, StyleSheet, Text, View } from 'react-native';
import { withoutLoneWord } from '@/core/text/lineBreaks';
import { AppIcon, type IconName } from '../controls/AppIcon';
import { FormRow, RequiredMark, stackedFormField, useLargeText } from '../forms/FormRow';
import { KeyboardFormTextInput } from '../forms/KeyboardFormTextInput';
import { CalendarDateInput } from '../pickers/CalendarDateInput';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_UI, NO_FOCUS_RING } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';
import { ProfileReviewStatusIcon } from './ProfileReviewStatusIcon';
import { PROFILE_ROW_INLINE_ACTION_WIDTH, ProfileRowIndicators } from './ProfileRowIndicators';
import { PROFILE_VERIFICATION, type ProfileReviewState, type ProfileVerificationStatus } from './profileStatus';

/**
 * Includes the editor's props, so the row can hand its whole props object to `Editor`.
 */
interface Props extends EditorProps {
  required?: boolean;
  value?: string | null;
  emptyValueLabel?: string;
  /**
   * False leaves the label alone in the row until an editor opens.
   */
  showValue?: boolean;
  icon?: IconName;
  appearance?: 'plain';

  verificationStatus?: ProfileVerificationStatus;
  verificationPresentation?: 'icon';
  /** Read aloud instead of the status's own caption. */
  verificationLabel?: string;
  /** The review mark has a short text. */
  reviewCaption?: boolean;
  reviewCaptionText?: string;
  /** A change that waits for review. */
  pendingValue?: string | null;
  /** A change that was refused, while `value` stays in use. For personal cards. */
  refusedValue?: string;

  compact?: boolean;
  /** In a card of personal information: value and mark at the right. */
  personalCard?: boolean;
  last?: boolean;
  stacked?: boolean;

  /**
   * Without it the row has neither a chevron nor a pencil and cannot be pressed.
   */
  editable?: boolean;
  /** "modal": the whole row opens the screen's own editor. "inline": the row edits in place. */
  editPresentation?: 'inline' | 'modal';
  editActionLabel?: string;
  onEdit?: () => void;
  /**
   * Has an effect only on a row that is edited in place.
   */
  editing?: boolean;
  /** The surrounding form saves the row. */
  saveMode?: 'section';
  /** The screen's own editor. */
  editor?: ReactNode;
}

/** One field of an account or a dossier: its value, its review status and the way to edit it. */
export function InlineEditableProfileRow(props: Props) {
  const { label, value, showValue = true, emptyValueLabel = 'Chưa cập nhật', error, onEdit } = props;
  const { compact, personalCard = false, editable = false, editDisabled = false, pendingValue } = props;
  // Anything but "modal" counts as in place, so `editable` alone gives the pencil.
  const editedInPlace = editable && props.editPresentation !== 'modal';
  const opensEditor = editable && !editedInPlace;
  const editing = editedInPlace && Boolean(props.editing);
  // Tests for a string and not for a truthy value: an empty string is still a waiting change,
  // while null and undefined mean that there is none.
  const hasPendingValue = typeof pendingValue === 'string';
  const status = reviewStatus(props);
  const hasLargeText = useLargeText();
  // One reason is enough to put the label above the content: the caller's wish, large system text,
  // or a field that `stackedFormField` picks out by its label or `multiline`.
  const stacked = props.stacked || hasLargeText || stackedFormField(label, props.multiline);
  // False when the value should not move to the right. React Native skips false entries in a style
  // array, so this can stand in the lists below without a test.
  const atRight = personalCard && !stacked && styles.atRight;

  const labelText = (
    <Text style={styles.label}>
      {withoutLoneWord(label)}
      <RequiredMark required={props.required} keepWithLabel />
    </Text>
  );
  // Null, undefined and an empty string all show the placeholder in its own style.
  const shownValue = showValue ? (
    <Text style={[styles.value, !value && styles.empty, atRight]}>{value || emptyValueLabel}</Text>
  ) : null;
  // The screen's own editor takes precedence over the built-in one. The result is null when the
  // value is hidden and nothing is edited, and then the label is drawn without a `FormRow`.
  const content = editing ? (props.editor ?? <Editor {...props} />) : shownValue;

  // A verified field gets no mark, but its text remains in `status` for the spoken name. A refusal
  // gets no short caption, because a personal card prints the full text beside the mark.
  const mark =
    status && status.state !== 'verified' ? (
      <ProfileReviewStatusIcon
        state={status.state}
        size={props.reviewCaption ? 14 : 18}
        label={status.text}
        caption={props.reviewCaption && !status.refusal}
        captionText={props.reviewCaptionText}
        inNamedRow={opensEditor}
      />
    ) : null;

  // Shared by both kinds of row below. The mark appears in one place: under the value in a
  // personal card, otherwise in the status column. That column keeps its minimum width without a
  // mark, 88 with captions and 18 without, so that neighbouring rows stay aligned; a personal card
  // sets it to 0.
  const columns = (
    <>
      <View style={styles.copy}>
        {content ? (
          <FormRow stacked={stacked} fitLabel={personalCard} label={labelText}>
            {content}
          </FormRow>
        ) : (
          labelText
        )}
        {personalCard && mark ? (
          <View style={[styles.cardMark, !stacked && styles.cardMarkAtRight]}>
            {mark}
            {status?.refusal ? <Text style={[styles.error, styles.refusal, atRight]}>{status.text}</Text> : null}
          </View>
        ) : null}
        {hasPendingValue ? <Text style={[styles.pending, atRight]}>Chờ duyệt: {pendingValue}</Text> : null}
        {error ? <Text style={[styles.error, atRight]}>{error}</Text> : null}
      </View>
      <ProfileRowIndicators
        status={personalCard ? null : mark}
        statusWidth={personalCard ? 0 : props.reviewCaption ? 88 : 18}
        actionWidth={editedInPlace ? PROFILE_ROW_INLINE_ACTION_WIDTH : undefined}
      >
        {opensEditor ? (
          <View style={editDisabled && styles.dimmed}>
            <AppIcon name="chevron-forward" size={18} color={COLORS.muted} />
          </View>
        ) : null}
        {editedInPlace ? (
          <EditButton
            label={label}
            active={editing}
            disabled={editDisabled || Boolean(props.saving)}
            onPress={onEdit}
          />
        ) : null}
      </ProfileRowIndicators>
    </>
  );

  // Later entries win. A compact row with a value is at least 60 high instead of 68, but in a
  // personal card the later style lowers that to 50.
  const rowStyle = [
    styles.row,
    compact && (showValue ? styles.compactWithValue : styles.compact),
    personalCard && styles.personalCard,
    editing && styles.editing,
    !props.last && styles.separated,
  ];
  // A row edited in place must not be a button itself, since it contains the pencil button and the
  // input.
  if (!opensEditor) return <View style={rowStyle}>{columns}</View>;

  // The `aria-label` hides the inner texts from screen readers, so the value, the status and the
  // waiting change are joined here. With value 0901 and pending 0902 the label "SĐT" gives "SĐT:
  // 0901. Thay đổi đang chờ duyệt. Chờ duyệt: 0902".
  const spoken = [`${label}: ${value || emptyValueLabel}`];
  if (status) spoken.push(status.text);
  if (hasPendingValue) spoken.push(`Chờ duyệt: ${pendingValue}`);
  return (
    <Pressable
      role="button"
      aria-label={spoken.join('. ')}
      accessibilityHint={editHint(props)}
      disabled={editDisabled}
      onPress={onEdit}
      style={({ pressed }) => [rowStyle, pressed && styles.pressed]}
    >
      {columns}
    </Pressable>
  );
}

interface ReviewStatus {
  state: ProfileReviewState;
  text: string;
  /** The text names the refused value, so it is shown and not only read aloud. */
  refusal?: boolean;
}

/** The state to draw and the text for it. Null for a field without review. */
function reviewStatus({
  pendingValue,
  refusedValue,
  verificationStatus,
  verificationLabel,
}: Props): ReviewStatus | null {
  // The order of these tests is the precedence. A waiting change hides an earlier refusal, so a
  // field with status "rejected" and a `pendingValue` shows as pending.
  if (typeof pendingValue === 'string') return { state: 'pending', text: 'Thay đổi đang chờ duyệt' };
  // Unlike a pending value, an empty refused value counts as none.
  if (refusedValue) return { state: 'rejected', text: `Bị từ chối: ${refusedValue}`, refusal: true };
  if (!verificationStatus) return null;
  const { state, caption } = PROFILE_VERIFICATION[verificationStatus];
  return { state, text: verificationLabel ?? caption };
}

/**
 * The default action is spoken in its longer form: the label "SĐT" gives "Chỉnh sửa sđt". Another
 * `editActionLabel` is used as it is.
 */
function editHint({ label, editDisabled, editActionLabel = 'Sửa' }: Props) {
  if (editDisabled) return 'Hiện chưa thể chỉnh sửa';
  return `${editActionLabel === 'Sửa' ? 'Chỉnh sửa' : editActionLabel} ${label.toLowerCase()}`;
}

interface EditorProps {
  label: string;
  /**
   * The text in the input, separate from the `value` that the closed row shows. The parent must
   * store each change and pass it back.
   */
  draftValue?: string;
  onChangeText?: (text: string) => void;
  saving?: boolean;
  editDisabled?: boolean;
  error?: string | null;
  /** Edits a date; `maximumDate` (YYYY-MM-DD) is the latest day. */
  date?: boolean;
  maximumDate?: string;
  keyboardType?: KeyboardTypeOptions;
  maxLength?: number;
  multiline?: boolean;
}

function Editor({ label, draftValue = '', onChangeText, error, ...props }: EditorProps) {
  // During a save the input stays in place and turns read-only, so the draft remains visible.
  const readOnly = Boolean(props.saving || props.editDisabled);
  const spokenLabel = `Nhập ${label.toLowerCase()}`;
  if (props.date) {
    return (
      <CalendarDateInput
        label={label}
        value={draftValue}
        onChangeText={onChangeText}
        maximumDate={props.maximumDate}
        aria-label={spokenLabel}
        editable={!readOnly}
        autoFocus
        style={error ? styles.wrongInput : undefined}
      />
    );
  }
  // `autoFocus` puts the cursor here as soon as the row starts editing. E-mail fields switch
  // automatic capitals off; the others capitalise each word.
  return (
    <KeyboardFormTextInput
      aria-label={spokenLabel}
      value={draftValue}
      onChangeText={onChangeText}
      editable={!readOnly}
      keyboardType={props.keyboardType}
      maxLength={props.maxLength}
      multiline={stackedFormField(label, props.multiline)}
      autoCapitalize={props.keyboardType === 'email-address' ? 'none' : 'words'}
      autoCorrect={false}
      autoFocus
      returnKeyType="done"
      style={[styles.input, error ? styles.wrongInput : null]}
    />
  );
}

interface EditButtonProps {
  label: string;
  active: boolean;
  disabled: boolean;
  onPress?: () => void;
}

/**
 * Stays pressable while the editor is open and calls the same handler, so the parent decides
 * whether a second press closes it. `aria-expanded` tells screen readers which state it is in.
 */
function EditButton({ label, active, disabled, onPress }: EditButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={`Chỉnh sửa ${label.toLowerCase()}`}
      aria-expanded={active}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.edit, (active || pressed) && styles.editActive, disabled && styles.dimmed]}
    >
      <AppIcon name="create-outline" color={active ? COLORS.primary : COLORS.muted} />
    </Pressable>
  );
}

/**
 * The pencil is as wide as its column because both use the same constant. `wrongInput` has to
 * follow `input` in the style list, or the focus colour would cover the error colour.
 */
const styles = StyleSheet.create({
  row: { minHeight: 68, flexDirection: 'row', alignItems: 'center', gap: 8, paddingVertical: 8 },
  compact: { minHeight: 44, alignItems: 'flex-start' },
  compactWithValue: { minHeight: 60 },
  personalCard: { minHeight: 50, paddingVertical: 10 },
  editing: { alignItems: 'flex-start' },
  separated: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: COLORS.border },
  pressed: { backgroundColor: COLORS.surfaceAlt },
  dimmed: { opacity: 0.45 },
  copy: { flex: 1, gap: 4 },
  label: { ...ACCOUNT_TYPOGRAPHY.label, color: COLORS.muted },
  value: { ...ACCOUNT_TYPOGRAPHY.value, color: COLORS.text },
  empty: { ...ACCOUNT_TYPOGRAPHY.empty, color: COLORS.muted },
  atRight: { textAlign: 'right' },
  cardMark: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  cardMarkAtRight: { justifyContent: 'flex-end' },
  refusal: { flexShrink: 1 },
  pending: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.warningText },
  error: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.danger },
  input: {
    ...APP_SURFACE.input,
    ...ACCOUNT_TYPOGRAPHY.value,
    minHeight: 48,
    paddingHorizontal: 12,
    paddingVertical: 10,
    color: COLORS.text,
    borderColor: APP_UI.link, // it has the focus from the start
    ...NO_FOCUS_RING,
  },
  wrongInput: { borderColor: COLORS.danger },
  edit: {
    minWidth: PROFILE_ROW_INLINE_ACTION_WIDTH,
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
  },
  editActive: { backgroundColor: COLORS.primaryLight },
});
