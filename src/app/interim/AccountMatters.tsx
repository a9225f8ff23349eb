import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useAccountSignOut } from '@/account/settings/useAccountSignOut';
import { useAuthStore } from '@/core/session/authStore';
import { formatVietnamPhone } from '@/core/text/vietnamPhone';
import { AccountNavigationRow } from '@/ui/account/AccountNavigationRow';
import { ContentSection } from '@/ui/account/ContentSection';
import { Button } from '@/ui/controls/Button';
import { BrandLogo } from '@/ui/headers/BrandLogo';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';

interface Props {
  /** More rows, above those of both roles. */
  rows?: ReactNode;
}

/** Until the account pages exist: who is signed in, their choices and documents, and the way out. */
export function AccountMatters({ rows }: Props) {
  const role = useAuthStore((state) => state.role);
  const profile = useAuthStore((state) => state.profile);
  const { busy, signingOut, confirmSignOut } = useAccountSignOut(role);
  const navigation = useNavigation();
  const isDriver = role === 'driver';

  return (
    <ScrollView contentContainerStyle={styles.content}>
      <BrandLogo size={56} showRole />
      <View>
        <Text style={styles.name}>{profile?.name}</Text>
        <Text style={styles.phone}>{formatVietnamPhone(profile?.phone ?? '')}</Text>
      </View>
      <ContentSection modern>
        {rows}
        <AccountNavigationRow
          icon="settings-outline"
          title="Cài đặt chung"
          onPress={() => navigation.navigate(isDriver ? 'DriverGeneralSettings' : 'RiderGeneralSettings')}
        />
        <AccountNavigationRow
          last
          icon="document-text-outline"
          title="Hợp đồng và chính sách"
          onPress={() => navigation.navigate(isDriver ? 'DriverLegalDocuments' : 'RiderLegalDocuments')}
        />
      </ContentSection>
      <Button
        modern
        variant="outline"
        title="Đăng xuất"
        loading={signingOut}
        disabled={busy}
        onPress={confirmSignOut}
      />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, justifyContent: 'center', gap: SPACING.lg, padding: SPACING.xxl },
  name: { ...APP_TEXT.heading, textAlign: 'center' },
  phone: { ...APP_TEXT.muted, textAlign: 'center' },
});
