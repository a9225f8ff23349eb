import { ScrollView, StyleSheet, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import { useServerRecord } from '@/core/screen/useServerRecord';
import { useAuthStore } from '@/core/session/authStore';
import { openPublicUrl } from '@/core/text/openPublicUrl';
import { AccountLegalDocuments, type LegalAcceptance } from '@/legal/LegalDocumentContent';
import { PUBLIC_WEB_LINKS } from '@/legal/publicLinks';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { driverService } from '@/rides/service/driverService';
import { AccountNavigationRow } from '@/ui/account/AccountNavigationRow';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { SCREEN_CONTENT_STYLE, SCREEN_GUTTER } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { profileService } from '@/wallet/profileService';

/** The legal documents that the account has accepted, with their texts. */
export function AccountLegalDocumentsScreen() {
  const role = useAuthStore((state) => state.role);
  const account = useServerRecord({
    subject: 'accepted-documents',
    read: () => readAcceptedDocuments(role),
    failure: { title: 'Chưa tải được tài liệu', text: 'Không tải được hợp đồng và chính sách.' },
  });
  const { value: documents, loading, refresh } = account;
  const isDriver = role === 'driver';
  const isEmpty = !documents?.some(({ sections }) => sections?.length);

  return (
    <ScrollView
      style={styles.page}
      contentContainerStyle={[SCREEN_CONTENT_STYLE, styles.content, isEmpty && styles.fill]}
      refreshControl={<PullToRefresh refreshing={account.refreshing} onRefresh={refresh} />}
    >
      {documents ? (
        <AccountLegalDocuments documents={documents} fillEmpty presentation={isDriver ? 'plain' : 'card'} />
      ) : (
        <LoadingOrFailed failed={account.error !== null} retrying={loading} onRetry={refresh} />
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

async function readAcceptedDocuments(role: UserRole): Promise<readonly LegalAcceptance[]> {
  const account = role === 'driver' ? driverService.getMe() : profileService.getMe({ force: true });
  const { legalAcceptances } = await account;
  return legalAcceptances ?? [];
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.pageBackground },
  content: { gap: SPACING.lg },
  fill: { flexGrow: 1 },
  fullWidth: { marginHorizontal: -SCREEN_GUTTER }, // the row has a padding of its own
});
