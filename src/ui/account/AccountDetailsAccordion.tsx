import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { AppIcon, type IconName } from '../controls/AppIcon';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_UI } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';
import { useAccordionItem } from './AccordionGroup';

interface Props {
  title: string;
  icon: IconName;
  /** The content draws its own rows up to the edges. */
  flush?: boolean;
  /** Inside another card: drawn as a line instead of a card. */
  embedded?: boolean;
  /** Open at first, because something inside is already in use. */
  startsOpen?: boolean;
  children?: ReactNode;
}

/** A card that opens on a press. While it is closed, its content is not mounted. */
export function AccountDetailsAccordion({ title, icon, flush, embedded, startsOpen, children }: Props) {
  const { open, toggle } = useAccordionItem(startsOpen);
  return (
    <View style={[styles.card, embedded && styles.embedded]}>
      <Pressable
        role="button"
        aria-label={title}
        aria-expanded={open}
        onPress={toggle}
        style={({ pressed }) => [styles.header, embedded && styles.line, pressed && styles.pressed]}
      >
        <View style={!embedded && APP_SURFACE.iconTile}>
          <AppIcon name={icon} size={embedded ? 20 : undefined} color={COLORS.muted} />
        </View>
        <Text style={styles.title}>{title}</Text>
        <View style={open && styles.turned}>
          <AppIcon name="chevron-down" size={18} color={COLORS.muted} />
        </View>
      </Pressable>
      {open ? <View style={[styles.body, !flush && styles.spaced, embedded && styles.inLine]}>{children}</View> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, overflow: 'hidden' },
  embedded: { borderWidth: 0, borderRadius: 0 },
  header: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 12,
  },
  line: { minHeight: 44, paddingHorizontal: 0, paddingVertical: 4, gap: 10 },
  pressed: { backgroundColor: APP_UI.blueSoft, opacity: 0.8 },
  title: { ...ACCOUNT_TYPOGRAPHY.body, flex: 1, color: COLORS.text },
  turned: { transform: [{ rotate: '180deg' }] },
  body: { backgroundColor: APP_UI.white, borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: COLORS.border },
  spaced: { padding: 16, gap: 12 },
  inLine: { paddingHorizontal: 0 },
});
