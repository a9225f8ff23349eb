import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** Action column of a row that is edited in place. */
export const PROFILE_ROW_INLINE_ACTION_WIDTH = 56;
/** Action column of every other row. */
export const PROFILE_ROW_NAVIGATION_WIDTH = 18;

interface Props {
  status?: ReactNode;
  /** The control at the end of the row. */
  children?: ReactNode;
  statusWidth?: number;
  actionWidth?: number;
}

/** The last columns of a row. They align the marks and controls of rows below each other. */
export function ProfileRowIndicators({
  status,
  children,
  statusWidth = 18,
  actionWidth = PROFILE_ROW_NAVIGATION_WIDTH,
}: Props) {
  return (
    <View style={styles.columns}>
      <View style={[styles.column, { minWidth: statusWidth }]}>{status}</View>
      <View style={[styles.column, { minWidth: actionWidth }]}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  columns: { flexDirection: 'row', alignItems: 'center', flexShrink: 0, gap: 4 },
  column: { alignItems: 'center', justifyContent: 'center', flexShrink: 0 },
});
