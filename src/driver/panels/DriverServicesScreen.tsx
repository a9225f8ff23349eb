import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { PrivateProfileLoadError } from '@/account/review/PrivateProfileLoadError';
import { canDisableDriverServicePreference, eligibleDriverServicePreferences } from '@/rides/service/driverProfile';
import { ContentSection } from '@/ui/account/ContentSection';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { AppSwitch } from '@/ui/controls/AppSwitch';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { useLongBusy } from '@/ui/controls/useLongBusy';
import { UI_STYLES } from '@/ui/theme/accountStyles';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { driverServiceTitle } from './driverServiceTitle';
import { useDriverServiceSettings } from './useDriverServiceSettings';

/** Which rides the driver takes, and whether offers are accepted for them. */
export function DriverServicesScreen() {
  const settings = useDriverServiceSettings();
  const { driver, loading, failed, saving } = settings;
  const savesLong = useLongBusy(saving);
  const services = eligibleDriverServicePreferences(driver);
  const isOnline = driver?.isOnline === true;
  /** All switches are locked while a change is saved. That is mostly short, so they fade only if it takes longer. */
  const access = (isUsable: boolean) => ({ disabled: !isUsable || saving, faded: !isUsable || savesLong });

  if (!driver) {
    const text = 'Không tải được dịch vụ.';
    return <LoadingOrFailed failed={failed} retrying={loading} text={text} onRetry={settings.refresh} />;
  }
  return (
    <ScrollView contentContainerStyle={styles.content}>
      {failed && <PrivateProfileLoadError loading={loading} onRetry={settings.refresh} />}
      {services.length === 0 && <Text style={styles.none}>Chưa có dịch vụ nào được cấp cho phương tiện này.</Text>}
      {services.map((service) => (
        <SwitchCard
          key={service.serviceCode}
          icon="briefcase"
          title={driverServiceTitle(service.serviceCode, driver.vehicleType)}
          value={service.enabled}
          {...access(!service.enabled || canDisableDriverServicePreference(driver, service.serviceCode))}
          onChange={(enabled) => settings.toggleService(service, enabled)}
        />
      ))}
      <SwitchCard
        icon="flash"
        title="Tự nhận chuyến"
        hint={isOnline ? undefined : 'Bật hoạt động để sử dụng.'}
        value={driver.autoAcceptEnabled}
        {...access(isOnline)}
        onChange={settings.toggleAuto}
      />
    </ScrollView>
  );
}

interface SwitchCardProps {
  icon: IconName;
  title: string;
  hint?: string;
  value: boolean;
  disabled: boolean;
  faded: boolean;
  onChange: (value: boolean) => void;
}

function SwitchCard({ icon, title, hint, value, disabled, faded, onChange }: SwitchCardProps) {
  return (
    <ContentSection modern contentStyle={styles.card}>
      <View style={UI_STYLES.row}>
        <View style={APP_SURFACE.iconTile}>
          <AppIcon name={icon} size={20} color={APP_UI.link} />
        </View>
        <View style={styles.texts}>
          <Text style={APP_TEXT.body}>{title}</Text>
          {hint && <Text style={APP_TEXT.muted}>{hint}</Text>}
        </View>
        <AppSwitch
          aria-label={title}
          value={value}
          disabled={disabled}
          onValueChange={onChange}
          style={!faded && styles.clear}
        />
      </View>
    </ContentSection>
  );
}

const styles = StyleSheet.create({
  content: { ...SCREEN_CONTENT_STYLE, gap: SPACING.md },
  none: { ...APP_TEXT.body, color: APP_UI.muted },
  card: { paddingHorizontal: SPACING.lg },
  texts: { flex: 1 },
  clear: { opacity: 1 },
});
