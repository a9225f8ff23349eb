/*
 * Shows two switches that are bound directly to the notification preferences store. There is no
 * save step: a switch calls the store's setter, and the new value comes back through the hook. The
 * vibration switch decides whether the phone vibrates when an offer is first seen during its
 * countdown.
 */
import { ScrollView } from 'react-native';
import { AccountSettingsList } from '@/account/settings/AccountSettingsList';
import { useNotificationPrefsStore } from '@/notifications/preferences/notificationPrefsStore';
import { ContentSection } from '@/ui/account/ContentSection';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';

/** The driver's settings for sound and vibration. */
export function DriverGeneralSettingsScreen() {
  // Until `hydrated` is true both switches are disabled, so the driver cannot change a value that
  // is not ready yet.
  const { soundEnabled, setSoundEnabled, vibrateOnOffer, setVibrateOnOffer, hydrated } = useNotificationPrefsStore();
  return (
    <ScrollView style={APP_SURFACE.page} contentContainerStyle={SCREEN_CONTENT_STYLE}>
      <ContentSection modern>
        <AccountSettingsList
          modern
          presentation="sidebar"
          items={[
            {
              key: 'sound',
              icon: 'volume-high-outline',
              label: 'Âm thanh thông báo',
              value: soundEnabled,
              onValueChange: setSoundEnabled,
              disabled: !hydrated,
            },
            {
              key: 'offer-vibration',
              icon: 'phone-portrait-outline',
              label: 'Rung khi có chuyến',
              value: vibrateOnOffer,
              onValueChange: setVibrateOnOffer,
              disabled: !hydrated,
            },
          ]}
        />
      </ContentSection>
    </ScrollView>
  );
}
