import { type ComponentRef, type ReactNode, useEffect, useRef } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { SPACING } from '@/ui/theme/tokens';

interface Props {
  children: ReactNode;
  /** When the step changes, the sheet scrolls back to its heading. */
  step?: string;
}

/** The content of a sheet. It scrolls below the handle if it does not fit. */
export function SheetScroll({ children, step }: Props) {
  const area = useRef<ComponentRef<typeof ScrollView>>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: see `step`
  useEffect(() => area.current?.scrollTo({ y: 0 }), [step]);

  return (
    <ScrollView
      ref={area}
      nestedScrollEnabled
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      style={styles.area}
      contentContainerStyle={styles.content}
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  area: { flexGrow: 0, flexShrink: 1 },
  content: { gap: SPACING.md, paddingHorizontal: SPACING.lg, paddingBottom: SPACING.lg },
});
