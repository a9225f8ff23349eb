/*
 * Draws the inbox's two tabs from one table, in a rider's or a driver's look. It keeps no state:
 * the parent says which tab is shown and how many entries are unread, and hears of a press through
 * `onSelect`, so the selection moves when the parent passes a new `shown`.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { HEADER_MAX_TEXT_SCALE } from '@/ui/headers/headerAppearance';
import { RiderGlyph, type RiderGlyphName } from '@/ui/rider/RiderGlyph';
import { RIDER_PAGE } from '@/ui/rider/riderPage';
import { UI_STYLES } from '@/ui/theme/accountStyles';
import { APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';

/**
 * These values are also the keys of `unread`, so a new tab needs a count there as well as a row in
 * `TABS`.
 */
export type InboxTab = 'notifications' | 'news';

interface Props {
  isRider: boolean;
  shown: InboxTab;
  unread: Record<InboxTab, number>;
  onSelect: (tab: InboxTab) => void;
}

/**
 * The order here is the order on the screen. The icons are drawn for riders alone.
 */
const TABS: { tab: InboxTab; title: string; icon: RiderGlyphName }[] = [
  { tab: 'notifications', title: 'Thông báo', icon: 'notifications-outline' },
  { tab: 'news', title: 'Tin tức', icon: 'newspaper-outline' },
];

/** Riders see how many entries are unread, drivers see a dot. */
export function InboxTabBar({ isRider, shown, unread, onSelect }: Props) {
  return (
    <View role="tablist" style={isRider ? styles.riderTabs : UI_STYLES.tabs}>
      {TABS.map(({ tab, title, icon }) => {
        const isShown = tab === shown;
        // A screen reader hears the exact number for riders and drivers alike: with 120 unread the
        // label ends in "120 chưa đọc", while the rider's pill says "99+" and the driver sees a
        // dot. At 0 there is neither a mark nor an addition to the label.
        const count = unread[tab];
        return (
          <Pressable
            key={tab}
            role="tab"
            aria-selected={isShown}
            aria-label={count > 0 ? `${title}, ${count} chưa đọc` : title}
            onPress={() => onSelect(tab)}
            style={({ pressed }) => [
              isRider ? styles.riderTab : UI_STYLES.tab,
              isShown && (isRider ? styles.riderTabShown : UI_STYLES.tabSelected),
              pressed && PRESSED,
            ]}
          >
            {isRider && <RiderGlyph name={icon} size={16} color={isShown ? RIDER_PAGE.blue : RIDER_PAGE.muted} />}
            <Text
              maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE}
              style={
                isRider
                  ? [styles.riderText, isShown && styles.riderTextShown]
                  : [UI_STYLES.tabText, isShown && UI_STYLES.tabTextSelected]
              }
            >
              {title}
            </Text>
            {count > 0 &&
              (isRider ? (
                <Text maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE} style={[styles.pill, isShown && styles.pillShown]}>
                  {count > 99 ? '99+' : count}
                </Text>
              ) : (
                <View style={styles.dot} />
              ))}
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * `flex: 1` gives the rider's tabs equal widths. The radius of 22 is half the minimum height of
 * 44, which makes the ends round; a tab grows taller if large text makes its content wrap. The
 * pill's minimum width keeps a single digit from looking narrow, and `overflow: 'hidden'` clips
 * its background to the round corners.
 */
const styles = StyleSheet.create({
  riderTabs: { flexDirection: 'row', gap: SPACING.sm, paddingHorizontal: SPACING.xl, paddingVertical: SPACING.md },
  riderTab: {
    flex: 1,
    minHeight: 44,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignContent: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingHorizontal: SPACING.sm,
    borderRadius: 22,
  },
  riderTabShown: { backgroundColor: RIDER_PAGE.lavender },
  riderText: { ...APP_TEXT.body, color: RIDER_PAGE.muted },
  riderTextShown: { fontWeight: '600', color: RIDER_PAGE.blue },
  pill: {
    ...APP_TEXT.muted,
    minWidth: 20,
    paddingHorizontal: 6,
    borderRadius: 10,
    overflow: 'hidden',
    textAlign: 'center',
    backgroundColor: COLORS.control,
  },
  pillShown: { color: '#FFFFFF', backgroundColor: RIDER_PAGE.blue },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: COLORS.primary },
});
