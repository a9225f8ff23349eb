import { useCallback, useEffect, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native';
import { toApiFailure, useApiFailure } from '@/core/api/apiFailure';
import type { UserRole } from '@/core/config/appVariant';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useVisit } from '@/core/screen/useVisit';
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
  const { documents, loading, refreshing, failed, load } = useAcceptedDocuments(role);
  const isDriver = role === 'driver';
  const hasText = documents.some(({ sections }) => sections?.length);
  const showsList = !loading && (!failed || documents.length > 0);

  return (
    <ScrollView
      style={styles.page}
      contentContainerStyle={[SCREEN_CONTENT_STYLE, styles.content, !loading && !failed && !hasText && styles.fill]}
      refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={() => load(true)} />}
    >
      {loading && (
        <View style={styles.loading}>
          <ActivityIndicator color={COLORS.primary} />
        </View>
      )}
      {!loading && failed && <Button title="Thử lại" variant="outline" onPress={() => load(true)} />}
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

/** Read on every visit. A failure leaves the documents that are already shown. */
function useAcceptedDocuments(role: UserRole) {
  const beginLoad = useVisit(`account-legal:${role}`);
  const [documents, setDocuments] = useState<readonly LegalAcceptance[]>([]);
  const [loading, setLoading] = useState(true);
  const [refreshing, setRefreshing] = useState(false);
  const [failure, setFailure] = useApiFailure();

  const load = useCallback(
    async (force = false) => {
      const visit = beginLoad();
      if (!visit) return;
      const { isCurrent } = visit;
      if (force) setRefreshing(true);
      setFailure(null);
      try {
        const { legalAcceptances } = await (role === 'driver'
          ? driverService.getMe()
          : profileService.getMe({ force }));
        if (isCurrent()) setDocuments(legalAcceptances ?? []);
      } catch (error) {
        if (!isCurrent()) return;
        const found = toApiFailure(error, 'Không tải được hợp đồng và chính sách.');
        setFailure(found);
        if (found.message) {
          void showQueuedAlert('Chưa tải được tài liệu', found.message, { isCurrent });
        }
      }
      if (!isCurrent()) return;
      setLoading(false);
      setRefreshing(false);
    },
    [beginLoad, role, setFailure],
  );

  useEffect(() => {
    void load();
  }, [load]);

  return { documents, loading, refreshing, failed: failure !== null, load };
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.pageBackground },
  content: { gap: SPACING.lg },
  fill: { flexGrow: 1 },
  fullWidth: { marginHorizontal: -SCREEN_GUTTER }, // the row keeps the distance itself
  loading: { minHeight: 180, alignItems: 'center', justifyContent: 'center' },
});
