import { ScrollView } from 'react-native';
import { useNotificationPrefsStore } from '@/notifications/preferences/notificationPrefsStore';
import { ContentSection } from '@/ui/account/ContentSection';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { AccountSettingsList } from './AccountSettingsList';

/** The rider's general settings. */
export function RiderGeneralSettingsScreen() {
  const { soundEnabled, setSoundEnabled, hydrated } = useNotificationPrefsStore();
  const sound = {
    key: 'sound',
    icon: 'volume-high-outline',
    label: 'Âm thanh trong app',
    value: soundEnabled,
    onValueChange: setSoundEnabled,
    disabled: !hydrated,
  } as const;
  return (
    <ScrollView style={APP_SURFACE.page} contentContainerStyle={SCREEN_CONTENT_STYLE}>
      <ContentSection modern>
        <AccountSettingsList presentation="sidebar" items={[sound]} />
      </ContentSection>
    </ScrollView>
  );
}
