import type { ReactNode } from 'react';
import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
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
  useHeaderStatusBar(true, COLORS.primary);

  return (
    <View
      style={{
        backgroundColor: COLORS.primary,
        paddingTop: insets.top,
        paddingLeft: insets.left,
        paddingRight: insets.right,
      }}
    >
      <HeaderTitleRow {...row} style={contentMaxWidth && !IS_IPAD ? { maxWidth: contentMaxWidth } : undefined} />
    </View>
  );
}
