import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { HEADER_MAX_TEXT_SCALE } from '../headers/headerAppearance';
import { COLORS, FONT_WEIGHT, SHADOW } from '../theme/tokens';
import { RIDER_UI } from './RiderGlyph';

export interface BottomMenuItem {
  key: string;
  label: string;
  iconNode: ReactNode;
  active?: boolean;
  /** The number of unread items. */
  badge?: number;
  onPress: () => void;
}

interface Props {
  items: BottomMenuItem[];
  /** Covers the lower end of the screen instead of taking space from it. */
  overlay?: boolean;
}

/** The main menu of an app, at the lower edge of the screen. */
export function HomeBottomMenu({ items, overlay = false }: Props) {
  return (
    <SafeAreaView edges={['bottom', 'left', 'right']} style={[styles.area, overlay && styles.overlay]}>
      <View role="tablist" style={styles.pill}>
        {items.map(({ key, ...item }) => (
          <MenuItem key={key} {...item} />
        ))}
      </View>
    </SafeAreaView>
  );
}

function MenuItem({ label, iconNode, active = false, badge = 0, onPress }: Omit<BottomMenuItem, 'key'>) {
  return (
    <Pressable
      role="tab"
      aria-label={badge > 0 ? `${label}, ${badge} chưa đọc` : label}
      aria-selected={active}
      onPress={onPress}
      style={({ pressed }) => [styles.item, pressed && styles.pressed]}
    >
      <View>
        {iconNode}
        {badge > 0 && (
          <Text maxFontSizeMultiplier={1} style={styles.badge}>
            {badge > 99 ? '99+' : badge}
          </Text>
        )}
      </View>
      <Text
        numberOfLines={1}
        maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE}
        style={[styles.label, active && styles.activeLabel]}
      >
        {label}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  area: { paddingHorizontal: 12, paddingVertical: 8, backgroundColor: COLORS.pageBackground },
  overlay: { position: 'absolute', left: 0, right: 0, bottom: 0, minHeight: 84, justifyContent: 'flex-end' },
  pill: {
    ...SHADOW.card,
    flexDirection: 'row',
    paddingHorizontal: 6,
    paddingVertical: 4,
    borderRadius: 30,
    borderWidth: 1,
    borderColor: RIDER_UI.border,
    backgroundColor: RIDER_UI.white,
  },
  item: { flex: 1, minHeight: 48, alignItems: 'center', justifyContent: 'center', gap: 2 },
  pressed: { opacity: 0.6 },
  badge: {
    position: 'absolute',
    left: 10,
    top: -6,
    minWidth: 16,
    height: 16,
    paddingHorizontal: 4,
    borderRadius: 8,
    overflow: 'hidden',
    fontSize: 10,
    lineHeight: 16,
    fontWeight: FONT_WEIGHT.semibold,
    textAlign: 'center',
    color: RIDER_UI.white,
    backgroundColor: COLORS.danger,
  },
  label: { fontSize: 12, lineHeight: 16, color: RIDER_UI.muted },
  activeLabel: { fontWeight: FONT_WEIGHT.semibold, color: RIDER_UI.blue },
});
