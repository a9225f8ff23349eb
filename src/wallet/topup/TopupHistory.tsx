import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { ContentSection } from '@/ui/account/ContentSection';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import type { TopupRequest } from '../walletRecords';
import { TopupHistoryList } from './TopupHistoryList';

const PAGE_SIZE = 10;

/** A driver's top-ups, ten per page. A new one leads back to the first page. */
export function TopupHistory({ requests, driverId }: { requests: TopupRequest[]; driverId: string }) {
  const newestId = requests.at(0)?.id;
  const [chosen, setChosen] = useState({ page: 1, newestId });
  const pages = Math.max(1, Math.ceil(requests.length / PAGE_SIZE));
  const page = chosen.newestId === newestId ? Math.min(chosen.page, pages) : 1;
  const open = (next: number) => () => setChosen({ page: next, newestId });

  return (
    <ContentSection title="Lịch sử nạp ví" modern contentStyle={styles.card}>
      <TopupHistoryList requests={requests.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE)} driverId={driverId} />
      {pages > 1 && (
        <View style={styles.pager}>
          <Button
            title="Trước"
            variant="text"
            accessibilityLabel="Trang lịch sử nạp trước"
            disabled={page === 1}
            onPress={open(page - 1)}
          />
          <Text style={APP_TEXT.muted}>
            Trang {page}/{pages}
          </Text>
          <Button
            title="Tiếp"
            variant="text"
            accessibilityLabel="Trang lịch sử nạp tiếp theo"
            disabled={page === pages}
            onPress={open(page + 1)}
          />
        </View>
      )}
    </ContentSection>
  );
}

const styles = StyleSheet.create({
  card: { paddingHorizontal: SPACING.lg },
  pager: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between' },
});
