import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import { useScreenRead } from '@/core/screen/useScreenRead';
import { useAuthStore } from '@/core/session/authStore';
import { openPublicUrl } from '@/core/text/openPublicUrl';
import { AccountLegalDocuments, type LegalAcceptance } from '@/legal/LegalDocumentContent';
import { PUBLIC_WEB_LINKS } from '@/legal/publicLinks';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { driverService } from '@/rides/service/driverService';
import { AccountNavigationRow } from '@/ui/account/AccountNavigationRow';
import { Button } from '@/ui/controls/Button';
import { SCREEN_CONTENT_STYLE, SCREEN_GUTTER } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { profileService } from '@/wallet/profileService';

/** The legal documents that the account has accepted, with their texts. */
export function AccountLegalDocumentsScreen() {
  const role = useAuthStore((state) => state.role);
  const { value, loading, refreshing, failed, refresh } = useScreenRead(
    `account-legal:${role}`,
    (_, isRefresh) => readAcceptedDocuments(role, isRefresh),
    { title: 'Chưa tải được tài liệu', text: 'Không tải được hợp đồng và chính sách.' },
  );
  const documents = value ?? [];
  const isDriver = role === 'driver';
  const hasText = documents.some(({ sections }) => sections?.length);
  const showsList = !loading && (!failed || documents.length > 0);

  return (
    <ScrollView
      style={styles.page}
      contentContainerStyle={[SCREEN_CONTENT_STYLE, styles.content, !loading && !failed && !hasText && styles.fill]}
      refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={refresh} />}
    >
      {loading && (
        <View style={styles.loading}>
          <ActivityIndicator color={COLORS.primary} />
        </View>
      )}
      {!loading && failed && <Button title="Thử lại" variant="outline" onPress={refresh} />}
      {showsList && (
        <AccountLegalDocuments documents={documents} fillEmpty presentation={isDriver ? 'plain' : 'card'} />
      )}
      {isDriver && (
        <View style={styles.fullWidth}>
          <AccountNavigationRow
            icon="open-outline"
            title="Điều khoản hiện hành"
            accessibilityRole="link"
            last
            onPress={() => openPublicUrl(PUBLIC_WEB_LINKS.driverTerms)}
          />
        </View>
      )}
    </ScrollView>
  );
}

async function readAcceptedDocuments(role: UserRole, force: boolean): Promise<readonly LegalAcceptance[]> {
  const { legalAcceptances } = await (role === 'driver' ? driverService.getMe() : profileService.getMe({ force }));
  return legalAcceptances ?? [];
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.pageBackground },
  content: { gap: SPACING.lg },
  fill: { flexGrow: 1 },
  fullWidth: { marginHorizontal: -SCREEN_GUTTER }, // the row keeps the distance itself
  loading: { minHeight: 180, alignItems: 'center', justifyContent: 'center' },
});
