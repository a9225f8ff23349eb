import { StyleSheet, Text, View } from 'react-native';
import { formatDateTime } from '@/core/text/format';
import { EmptyState } from '@/ui/controls/EmptyState';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import { formatWalletHistoryAmount, type WalletHistoryItem } from './walletHistoryItem';

interface Props {
  items: WalletHistoryItem[];
  /** False if the card around the list already has a padding. */
  inset?: boolean;
  emptyMessage?: string;
}

/** Draws all rows at once, so it is for short lists. `WalletHistoryPage` shows long ones. */
export function WalletHistoryList({ items, inset = true, emptyMessage = 'Chưa có giao dịch' }: Props) {
  if (items.length === 0) return <EmptyState textOnly compact title={emptyMessage} />;
  return (
    <View style={inset && styles.inset}>
      {items.map((item, index) => (
        <WalletHistoryRow key={item.id} item={item} isFirst={index === 0} />
      ))}
    </View>
  );
}

export function WalletHistoryRow({ item, isFirst }: { item: WalletHistoryItem; isFirst: boolean }) {
  const { title, amount, state, statusLabel, createdAt, details } = item;
  const isIncome = state === 'posted' && amount > 0;
  return (
    <View style={[styles.row, !isFirst && styles.line]}>
      <View style={styles.top}>
        <Text style={styles.title}>{title}</Text>
        <Text style={[styles.amount, isIncome && styles.income]}>{formatWalletHistoryAmount(item)}</Text>
      </View>
      <Text style={APP_TEXT.muted}>{[statusLabel, formatDateTime(createdAt)].filter(Boolean).join(' · ')}</Text>
      {details.map((detail) => (
        <Text key={detail} style={APP_TEXT.muted}>
          {detail}
        </Text>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  inset: { paddingHorizontal: SPACING.lg },
  row: { paddingVertical: SPACING.md, gap: 2 },
  line: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: COLORS.border },
  top: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: SPACING.md },
  title: { ...APP_TEXT.body, flexGrow: 1, flexShrink: 1, fontWeight: FONT_WEIGHT.medium },
  amount: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.semibold, fontVariant: ['tabular-nums'] },
  income: { color: APP_UI.green },
});
