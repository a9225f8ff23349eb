import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { StyleSheet, Text, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import type { AppRoutes } from '@/core/screen/routes';
import { AccountNavigationRow } from '@/ui/account/AccountNavigationRow';
import { ContentSection } from '@/ui/account/ContentSection';
import { DRIVER_REGISTRATION_WARNING_LABEL } from '@/ui/account/profileStatus';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import { AccountSessionActions } from './AccountSessionActions';
import { SystemPermissionsAction } from './SystemPermissionsAction';

interface Props {
  role: UserRole;
  /** Null if the build has no version. */
  versionLabel: string | null;
  /** Something required of the account's documents is missing, waits or was refused. */
  registrationReviewWarning: boolean;
  onRegistration: () => void;
  onGeneralSettings: () => void;
}

const ROW = { presentation: 'sidebar', modern: true } as const;

/** The settings of an account, in either app. */
export function AccountSettingsPanel({
  role,
  versionLabel,
  registrationReviewWarning,
  onRegistration,
  onGeneralSettings,
}: Props) {
  return (
    <View style={styles.panel}>
      <ContentSection modern>
        <AccountNavigationRow
          {...ROW}
          icon="documents-outline"
          title={role === 'driver' ? 'Thông tin tài xế' : 'Thông tin khách hàng'}
          reviewWarning={registrationReviewWarning}
          reviewWarningLabel={DRIVER_REGISTRATION_WARNING_LABEL}
          onPress={onRegistration}
        />
        <AccountNavigationRow {...ROW} icon="options-outline" title="Cài đặt chung" onPress={onGeneralSettings} />
        <SystemPermissionsAction
          render={(open) => (
            <AccountNavigationRow {...ROW} icon="settings-outline" title="Quyền trên thiết bị" onPress={open} />
          )}
        />
        <AcceptedDocuments role={role} />
        <AccountSessionActions
          role={role}
          renderLink={({ key, ...link }) => (
            <AccountNavigationRow
              {...ROW}
              key={key}
              icon={key === 'privacy' ? 'shield-checkmark-outline' : 'document-text-outline'}
              accessibilityRole="link"
              {...link}
            />
          )}
        />
      </ContentSection>
      {versionLabel && <Text style={styles.version}>Phiên bản {versionLabel}</Text>}
    </View>
  );
}

/**
 * Leads to the documents that the account has accepted, with their texts of that time. The public pages below show the
 * present texts.
 */
function AcceptedDocuments({ role }: { role: UserRole }) {
  const navigation = useNavigation<NavigationProp<AppRoutes>>();
  const route = role === 'driver' ? 'DriverLegalDocuments' : 'RiderLegalDocuments';
  return (
    <AccountNavigationRow
      {...ROW}
      icon="reader-outline"
      title="Hợp đồng và chính sách"
      onPress={() => navigation.navigate(route)}
    />
  );
}

const styles = StyleSheet.create({
  panel: { gap: SPACING.lg },
  version: { ...APP_TEXT.muted, textAlign: 'center' },
});
