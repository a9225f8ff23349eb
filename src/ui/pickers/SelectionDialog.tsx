/*
 * Lets the user pick one option from a searched list or, if allowed, type a value of their own.
 * The dialog holds the search text and the free text, and shows either `OptionList` or `FreeEntry`
 * depending on whether the free text is null. A tapped row and a confirmed free text both end in
 * `onSelect`, while leaving ends in `onClose`. Neither closes anything here: the parent has to
 * unmount the dialog in response, and that also discards both texts.
 */
import { memo, useCallback, useMemo, useState } from 'react';
import { FlatList, Keyboard, Pressable, StyleSheet, Text, TextInput, View } from 'react-native';
import { visibleText } from '@/core/text/visibleText';
import { AnnouncedText } from '../controls/AnnouncedText';
import { AppIcon } from '../controls/AppIcon';
import { Button } from '../controls/Button';
import { toggled } from '../controls/toggled';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_TEXT, APP_UI, NO_FOCUS_RING } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';
import { matchesOptionSearch, type SelectOption } from './optionSearch';
import { PickerModal } from './PickerModal';

interface SelectionDialogProps {
  label: string;
  options: readonly SelectOption[];
  value: string;
  searchPlaceholder?: string;
  allowCustom?: boolean;
  customActionLabel?: string;
  maxLength?: number;
  onSelect: (value: string) => void;
  onClose: () => void;
}

/** The list of a `SearchableSelectField`, with its search and an input for a value that is not in the list. */
export function SelectionDialog({
  label,
  options,
  value,
  searchPlaceholder,
  allowCustom = false,
  customActionLabel,
  maxLength = 255,
  onSelect,
  onClose,
}: SelectionDialogProps) {
  // Kept here and not in `OptionList`, which unmounts while the free text is entered. The search
  // is therefore still there when the user goes back to the list.
  const [query, setQuery] = useState('');
  // An empty string is not the same as null: it keeps the input open after the user has cleared
  // it. Tests of this state must compare with null.
  const [freeText, setFreeText] = useState<string | null>(null); // null: the list is shown
  const name = label.toLowerCase();

  const enterFreeText = () => {
    // The input starts with the trimmed search, so that a fruitless search need not be typed
    // again. Without a search it starts with the current value if that is a custom one, ready for
    // editing. The value of a listed option is not offered, as it may be a code that the user has
    // never seen, so the input starts empty.
    const known = options.some((option) => option.value === value);
    setFreeText(query.trim() || (known ? '' : value));
  };

  return (
    <PickerModal
      title={label}
      onClose={onClose}
      closeLabel={`Đóng chọn ${name}`}
      maxWidth={560}
      cardStyle={styles.card}
    >
      <View style={styles.heading}>
        <Text role="heading" aria-level={2} style={styles.title}>
          {label}
        </Text>
        <Pressable
          role="button"
          aria-label="Đóng danh sách"
          hitSlop={4}
          onPress={onClose}
          style={({ pressed }) => [styles.close, pressed && styles.pressed]}
        >
          <AppIcon name="close" size={24} color={COLORS.text} />
        </Pressable>
      </View>

      {freeText === null ? (
        <>
          <View style={styles.search}>
            <AppIcon name="search-outline" size={20} color={COLORS.muted} />
            <TextInput
              aria-label={`Tìm ${name}`}
              placeholder={searchPlaceholder ?? `Tìm ${name}`}
              placeholderTextColor={COLORS.placeholder}
              value={query}
              onChangeText={setQuery}
              autoCorrect={false}
              autoCapitalize="none"
              style={styles.searchText}
            />
          </View>
          <OptionList
            options={options}
            query={query}
            value={value}
            onSelect={onSelect}
            customAction={allowCustom ? (customActionLabel ?? `Khác · Nhập ${name}`) : undefined}
            onCustomAction={enterFreeText}
          />
        </>
      ) : (
        <FreeEntry
          name={name}
          text={freeText}
          maxLength={maxLength}
          onChange={setFreeText}
          onSelect={onSelect}
          onBack={() => setFreeText(null)}
        />
      )}
    </PickerModal>
  );
}

interface OptionListProps {
  options: readonly SelectOption[];
  query: string;
  value: string;
  onSelect: (value: string) => void;
  customAction?: string;
  onCustomAction: () => void;
}

function OptionList({ options, query, value, onSelect, customAction, onCustomAction }: OptionListProps) {
  // Filtering runs again when the search or the identity of `options` changes, so a parent that
  // builds a new array on every render loses the benefit.
  const found = useMemo(
    () => options.filter((option) => matchesOptionSearch(query, searchedTexts(option))),
    [options, query],
  );
  // Typing in the search renders the dialog but not its parent, so `value` and `onSelect` stay the
  // same and so does this function. Together with the `memo` of `OptionRow`, rows that remain in
  // the results are not drawn again at each key.
  const renderItem = useCallback(
    ({ item }: { item: SelectOption }) => (
      <OptionRow option={item} selected={item.value === value} onSelect={onSelect} />
    ),
    [value, onSelect],
  );

  // Option values serve as keys and must be unique within the list. With `handled`, a tap on a row
  // selects it while the keyboard is open; by default the first tap would just close the keyboard.
  // The footer does not depend on the results, so the custom action remains available below the
  // message that nothing was found.
  return (
    <FlatList
      data={found}
      keyExtractor={(option) => option.value}
      renderItem={renderItem}
      initialNumToRender={12}
      maxToRenderPerBatch={12}
      windowSize={5}
      keyboardShouldPersistTaps="handled"
      onScrollBeginDrag={Keyboard.dismiss}
      style={styles.list}
      ListEmptyComponent={<AnnouncedText style={styles.empty}>Không có kết quả phù hợp.</AnnouncedText>}
      ListFooterComponent={
        customAction ? (
          <Pressable
            role="button"
            onPress={onCustomAction}
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
          >
            <Text style={styles.customAction}>{customAction}</Text>
          </Pressable>
        ) : undefined
      }
    />
  );
}

/**
 * The value is searched along with the visible texts, so an option can be found by its code too.
 * The defaults stand in for fields that are undefined.
 */
const searchedTexts = ({ value, label = '', description = '', aliases = [] }: SelectOption) => [
  value,
  label,
  description,
  ...aliases,
];

interface OptionRowProps {
  option: SelectOption;
  selected: boolean;
  onSelect: (value: string) => void;
}

const OptionRow = memo(function OptionRow({ option, selected, onSelect }: OptionRowProps) {
  // An empty label falls back to the value, so the row is not blank. The spoken name joins this
  // text and the description with a full stop for a pause, and `filter(Boolean)` avoids a dangling
  // ". " when there is no description.
  const text = option.label || option.value;
  return (
    <Pressable
      role="button"
      aria-label={[text, option.description].filter(Boolean).join('. ')}
      {...toggled(selected)}
      onPress={() => onSelect(option.value)}
      style={({ pressed }) => [styles.row, selected && styles.selectedRow, pressed && styles.pressed]}
    >
      <View style={styles.rowTexts}>
        <Text style={styles.rowText}>{text}</Text>
        {option.description ? <Text style={styles.description}>{option.description}</Text> : null}
      </View>
      {selected && <AppIcon name="checkmark" />}
    </Pressable>
  );
});

interface FreeEntryProps {
  name: string;
  text: string;
  maxLength: number;
  onChange: (text: string) => void;
  onSelect: (value: string) => void;
  onBack: () => void;
}

function FreeEntry({ name, text, maxLength, onChange, onSelect, onBack }: FreeEntryProps) {
  // Trimmed for the choice alone. The input keeps the untrimmed text, otherwise a space typed
  // between two words would vanish before the second word begins.
  const wanted = text.trim();
  const choose = () => {
    // The keyboard's done key calls this even while the button is disabled, so blank text has to
    // be stopped here as well. `submitBehavior="submit"` keeps the focus in the input in that
    // case.
    if (wanted) onSelect(wanted);
  };
  return (
    <View style={styles.freeEntry}>
      <TextInput
        autoFocus
        aria-label={`Nhập ${name}`}
        value={text}
        onChangeText={(typed) => onChange(visibleText(typed))}
        maxLength={maxLength}
        returnKeyType="done"
        submitBehavior="submit"
        onSubmitEditing={choose}
        style={styles.freeText}
      />
      <View style={styles.buttons}>
        <Button modern variant="neutral" title="Danh sách" onPress={onBack} style={styles.button} />
        <Button modern title="Chọn" disabled={!wanted} onPress={choose} style={styles.button} />
      </View>
    </View>
  );
}

/**
 * The card has a fixed height rather than one that follows its content: the list fills it with
 * `flex: 1`, and the card does not shrink and jump as a search leaves fewer rows.
 */
const styles = StyleSheet.create({
  card: { height: '85%', maxHeight: '95%', overflow: 'hidden' },
  heading: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingLeft: 16, paddingRight: 6, paddingTop: 6 },
  title: { ...APP_TEXT.heading, flex: 1 },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  search: {
    ...APP_SURFACE.input,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 48,
    marginHorizontal: 16,
    marginTop: 6,
    marginBottom: 10,
    paddingLeft: 12,
  },
  searchText: {
    ...APP_TEXT.body,
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingVertical: 8,
    paddingRight: 12,
    ...NO_FOCUS_RING,
  },
  list: { flex: 1 },
  row: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: APP_UI.border,
  },
  selectedRow: { backgroundColor: APP_UI.blueSoft },
  pressed: { opacity: 0.6 },
  rowTexts: { flex: 1, minWidth: 0 },
  rowText: APP_TEXT.body,
  description: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.muted },
  empty: {
    ...ACCOUNT_TYPOGRAPHY.body,
    color: COLORS.muted,
    paddingHorizontal: 16,
    paddingVertical: 24,
    textAlign: 'center',
  },
  customAction: { ...ACCOUNT_TYPOGRAPHY.action, color: COLORS.primary, flex: 1 },
  freeEntry: { paddingHorizontal: 16, paddingTop: 6, gap: 12 },
  freeText: { ...APP_SURFACE.input, ...APP_TEXT.body, minHeight: 52, paddingHorizontal: 14, ...NO_FOCUS_RING },
  buttons: { flexDirection: 'row', gap: 12 },
  button: { flex: 1 },
});
