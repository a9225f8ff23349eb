import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaFrame, useSafeAreaInsets } from 'react-native-safe-area-context';
import { IS_IPAD } from '../theme/screenLayout';
import { COLORS } from '../theme/tokens';
import { HeaderTitleRow } from './HeaderTitleRow';
import { useHeaderStatusBar } from './useHeaderStatusBar';

interface PlainScreenHeaderProps {
  title: string;
  left?: ReactNode;
  right?: ReactNode;
  singleLineTitle?: boolean;
  contentHeight?: number;
  contentMaxWidth?: number;
}

/** The primary-coloured band of screens that hide the stack's header. */
export function PlainScreenHeader({ contentMaxWidth, ...row }: PlainScreenHeaderProps) {
  const insets = useSafeAreaInsets();
  const page = useSafeAreaFrame();
  const window = useWindowDimensions();
  const toWindowEdges = { left: -page.x, right: page.x + page.width - window.width }; // the page may end before them
  useHeaderStatusBar(true, COLORS.primary);

  return (
    <View style={{ paddingTop: insets.top, paddingLeft: insets.left, paddingRight: insets.right }}>
      <View style={[styles.band, toWindowEdges]} />
      <HeaderTitleRow {...row} style={contentMaxWidth && !IS_IPAD ? { maxWidth: contentMaxWidth } : undefined} />
    </View>
  );
}

const styles = StyleSheet.create({ band: { ...StyleSheet.absoluteFill, backgroundColor: COLORS.primary } });
