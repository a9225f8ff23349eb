import { type ReactElement, type ReactNode, useCallback } from 'react';
import { FlatList, type FlatListProps, StyleSheet, View } from 'react-native';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import { WalletHistoryList, WalletHistoryRow } from './WalletHistoryList';
import type { WalletHistoryItem } from './walletHistoryItem';

interface Props extends Pick<FlatListProps<WalletHistoryItem>, 'contentContainerStyle' | 'refreshControl'> {
  items: WalletHistoryItem[];
  /** What the page shows before the card of the history. */
  header?: ReactElement;
  /** In the card, above its rows. */
  above?: ReactNode;
  /** In the card, below its rows. */
  below?: ReactNode;
}

/**
 * A page that ends with a card of all movements. There may be years of them, so only rows near the screen are drawn.
 */
export function WalletHistoryPage({ items, header, above, below, ...page }: Props) {
  const hasAbove = Boolean(above);
  const hasBelow = Boolean(below);
  const last = items.length - 1;
  const renderItem = useCallback(
    ({ item, index }: { item: WalletHistoryItem; index: number }) => (
      <CardPiece isFirst={index === 0 && !hasAbove} isLast={index === last && !hasBelow}>
        <View style={styles.inset}>
          <WalletHistoryRow item={item} isFirst={index === 0} />
        </View>
      </CardPiece>
    ),
    [hasAbove, hasBelow, last],
  );
  const isEmpty = items.length === 0;

  return (
    <FlatList
      data={items}
      keyExtractor={({ id }) => id}
      renderItem={renderItem}
      windowSize={5}
      ListHeaderComponent={
        <>
          {header}
          {hasAbove && (
            <CardPiece isFirst isLast={isEmpty && !hasBelow}>
              {above}
            </CardPiece>
          )}
          {isEmpty && !hasAbove && !hasBelow && (
            <CardPiece isFirst isLast>
              <WalletHistoryList items={items} />
            </CardPiece>
          )}
        </>
      }
      ListFooterComponent={
        hasBelow ? (
          <CardPiece isFirst={isEmpty && !hasAbove} isLast>
            {below}
          </CardPiece>
        ) : undefined
      }
      {...page}
    />
  );
}

interface CardPieceProps {
  isFirst: boolean;
  isLast: boolean;
  children: ReactNode;
}

/** One piece of a card. Pieces below each other look like one card. */
const CardPiece = ({ isFirst, isLast, children }: CardPieceProps) => (
  <View style={[styles.piece, isFirst && styles.top, isLast && styles.bottom]}>{children}</View>
);

const { backgroundColor, borderColor, borderRadius, borderWidth } = APP_SURFACE.card;

const styles = StyleSheet.create({
  inset: { paddingHorizontal: SPACING.lg },
  piece: { backgroundColor, borderColor, borderLeftWidth: borderWidth, borderRightWidth: borderWidth },
  top: { borderTopWidth: borderWidth, borderTopLeftRadius: borderRadius, borderTopRightRadius: borderRadius },
  bottom: {
    borderBottomWidth: borderWidth,
    borderBottomLeftRadius: borderRadius,
    borderBottomRightRadius: borderRadius,
  },
});
