/*
 * Offers the notification switches, with wording and choices that depend on the role. Values and
 * setters come from the notification preferences store: a switch calls a setter, and the changed
 * store renders the page again with the new value. Choice draws one labelled row and holds it
 * disabled until the store says it is hydrated.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useAuthStore } from '@/core/session/authStore';
import { useNotificationPrefsStore } from '@/notifications/preferences/notificationPrefsStore';
import { ContentSection } from '@/ui/account/ContentSection';
import { AppSwitch } from '@/ui/controls/AppSwitch';
import { APP_SURFACE, APP_TEXT, UI_STYLES } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';

/** What the account wants to hear of, until the settings of both apps exist. */
export function GeneralSettingsPage() {
  // The selector returns a boolean, so the page renders again only when that answer flips. An
  // account without a role gets the rider's wording.
  const isDriver = useAuthStore((state) => state.role === 'driver');
  // Without a selector this subscribes to the whole store, which supplies both values and setters.
  const choices = useNotificationPrefsStore();
  return (
    <ScrollView style={APP_SURFACE.page} contentContainerStyle={SCREEN_CONTENT_STYLE}>
      <ContentSection modern contentStyle={styles.rows}>
        <Choice
          label={isDriver ? 'Âm thanh thông báo' : 'Âm thanh trong app'}
          value={choices.soundEnabled}
          onChange={choices.setSoundEnabled}
        />
        {isDriver && (
          <Choice label="Rung khi có chuyến" value={choices.vibrateOnOffer} onChange={choices.setVibrateOnOffer} />
        )}
      </ContentSection>
    </ScrollView>
  );
}

/**
 * The switch is controlled: value must come back changed after onChange, since Choice keeps no
 * copy of it.
 */
interface ChoiceProps {
  label: string;
  value: boolean;
  onChange: (enabled: boolean) => void;
}

function Choice({ label, value, onChange }: ChoiceProps) {
  // Before hydration the value may be just a default. Disabling the switch keeps a press from
  // being based on it.
  const isKnown = useNotificationPrefsStore((state) => state.hydrated);
  return (
    <View style={UI_STYLES.row}>
      <Text style={styles.label}>{label}</Text>
      <AppSwitch aria-label={label} value={value} disabled={!isKnown} onValueChange={onChange} />
    </View>
  );
}

const styles = StyleSheet.create({
  rows: { paddingHorizontal: SPACING.lg },
  label: { ...APP_TEXT.body, flex: 1 },
});
