import { useNavigation } from '@react-navigation/native';
import { type ComponentRef, useRef } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, TextInput, View } from 'react-native';
import { extractApiError } from '@/core/api/apiErrors';
import { useScreenAction } from '@/core/screen/useScreenAction';
import type { PlaceDetail, PlaceSuggestion } from '@/maps/places/placeSearch';
import { showAlert } from '@/platform/alert';
import { DESTINATION_PIN_COLOR } from '@/rides/display/LocationPin';
import { driverService } from '@/rides/service/driverService';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { ClearTextButton } from '@/ui/controls/ClearTextButton';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { APP_SURFACE, APP_TEXT, NO_FOCUS_RING } from '@/ui/theme/appTheme';
import { FORM_CONTENT_STYLE, SCREEN_GUTTER } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { useDestinationSearch } from './useDestinationSearch';

/** The driver chooses a destination. From then on they get offers that lead there. */
export function DriverDestinationScreen() {
  const search = useDestinationSearch();
  const { saving, turnOn } = useTurningOn(search.selected);

  return (
    <KeyboardForm
      contentContainerStyle={styles.content}
      overlay={
        <View style={styles.footer}>
          <Button modern title="Bật điều hướng" loading={saving} disabled={!search.selected} onPress={turnOn} />
        </View>
      }
    >
      <SearchBox text={search.text} searching={search.searching} locked={saving} onChange={search.type} />
      {search.feedback && <Feedback {...search.feedback} onRetry={search.retry} />}
      {search.places.map((place) => (
        <Suggestion key={place.placeId ?? place.label} place={place} onChoose={search.choose} />
      ))}
      {search.selected && <Chosen label={search.selected.label} />}
    </KeyboardForm>
  );
}

function useTurningOn(place: PlaceDetail | null) {
  const navigation = useNavigation();
  const action = useScreenAction('driver-destination', { networkAware: true });

  const turnOn = () => {
    if (!place) return showAlert('Chưa chọn điểm đến', 'Vui lòng chọn một địa chỉ trước khi bật điều hướng.');
    const { lat, lng, label: address } = place;
    return action.run(async ({ signal, isCurrent, leave }) => {
      try {
        await driverService.setDestination({ enabled: true, lat, lng, address }, signal);
      } catch (error) {
        if (isCurrent()) showAlert('Chưa bật được', extractApiError(error, 'Vui lòng thử lại.'));
        return;
      }
      leave(() => navigation.goBack());
    });
  };
  return { saving: action.busy, turnOn };
}

interface SearchBoxProps {
  text: string;
  searching: boolean;
  locked: boolean;
  onChange: (text: string) => void;
}

function SearchBox({ text, searching, locked, onChange }: SearchBoxProps) {
  const input = useRef<ComponentRef<typeof TextInput>>(null);
  const clear = () => {
    onChange('');
    input.current?.focus();
  };
  return (
    <View style={styles.searchBox}>
      <AppIcon name="search" size={20} color={COLORS.muted} />
      <TextInput
        ref={input}
        autoFocus
        aria-label="Nhập địa chỉ muốn đến"
        placeholder="Nhập địa chỉ muốn đến"
        placeholderTextColor={COLORS.placeholder}
        value={text}
        onChangeText={onChange}
        editable={!locked}
        autoCorrect={false}
        autoComplete="off"
        returnKeyType="search"
        style={styles.input}
      />
      {searching && <ActivityIndicator size="small" color={COLORS.primary} />}
      {text !== '' && <ClearTextButton accessibilityLabel="Xóa điểm đến đã nhập" disabled={locked} onPress={clear} />}
    </View>
  );
}

interface FeedbackProps {
  message: string;
  failed: boolean;
  onRetry: () => void;
}

function Feedback({ message, failed, onRetry }: FeedbackProps) {
  return (
    <View style={styles.feedback}>
      <AnnouncedText role={failed ? 'alert' : undefined} style={styles.feedbackText}>
        {message}
      </AnnouncedText>
      {failed && <Button title="Thử lại" variant="outline" onPress={onRetry} />}
    </View>
  );
}

interface SuggestionProps {
  place: PlaceSuggestion;
  onChoose: (place: PlaceSuggestion) => void;
}

function Suggestion({ place, onChoose }: SuggestionProps) {
  return (
    <Pressable
      role="button"
      aria-label={place.label}
      onPress={() => onChoose(place)}
      style={({ pressed }) => [styles.suggestion, pressed && styles.pressed]}
    >
      <AppIcon name="location" size={20} color={COLORS.muted} container="neutral" containerSize={36} />
      <Text style={styles.label}>{place.label}</Text>
    </Pressable>
  );
}

function Chosen({ label }: { label: string }) {
  return (
    <View style={styles.chosen}>
      <AppIcon name="home" size={24} color={DESTINATION_PIN_COLOR} />
      <Text style={styles.label}>{label}</Text>
    </View>
  );
}

const ROOM_FOR_FOOTER = 112;

const styles = StyleSheet.create({
  content: { ...FORM_CONTENT_STYLE, paddingBottom: ROOM_FOR_FOOTER },
  searchBox: {
    ...APP_SURFACE.input,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.md,
  },
  input: { ...APP_TEXT.body, ...NO_FOCUS_RING, lineHeight: undefined, flex: 1, minWidth: 0, minHeight: 52, padding: 0 },
  feedback: { gap: SPACING.md, paddingTop: SPACING.lg },
  feedbackText: { ...APP_TEXT.body, color: COLORS.muted },
  suggestion: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    minHeight: 60,
    paddingVertical: SPACING.sm,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: COLORS.borderSubtle,
  },
  pressed: { backgroundColor: COLORS.surface },
  label: { ...APP_TEXT.body, flex: 1 },
  chosen: {
    ...APP_SURFACE.softCard,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    marginTop: SPACING.lg,
    padding: SPACING.lg,
  },
  footer: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    paddingHorizontal: SCREEN_GUTTER,
    paddingVertical: SPACING.lg,
    backgroundColor: COLORS.pageBackground, // the button is half transparent while it waits for a choice
  },
});
