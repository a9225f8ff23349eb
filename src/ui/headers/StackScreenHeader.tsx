import { getHeaderTitle, Header } from '@react-navigation/elements';
import type { NativeStackHeaderProps } from '@react-navigation/native-stack';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaFrame, useSafeAreaInsets } from 'react-native-safe-area-context';
import { CONTENT_MAX_WIDTH, IS_IPAD, SCREEN_HEADER_GUTTER, SCREEN_HEADER_HEIGHT } from '../theme/screenLayout';
import { COLORS } from '../theme/tokens';
import { HEADER_MAX_TEXT_SCALE, HEADER_TITLE_ALIGN, PAGE_HEADER_TITLE_STYLE } from './headerAppearance';
import { useHeaderStatusBar } from './useHeaderStatusBar';
import { useSideReserve } from './useSideReserve';

/** The header that both apps' stacks draw above their screens. */
export function StackScreenHeader({ navigation, route, options }: NativeStackHeaderProps) {
  const insets = useSafeAreaInsets();
  const frame = useSafeAreaFrame();
  const { headerLeft, headerRight, headerTitle, ...shared } = options;
  useHeaderStatusBar(true, COLORS.primary);

  // The controls line up with the edges of the centred content column.
  const besideColumn = IS_IPAD ? 0 : (frame.width - insets.left - insets.right - CONTENT_MAX_WIDTH) / 2;
  const sidePadding = SCREEN_HEADER_GUTTER + Math.max(0, besideColumn);
  const { reserve, onLeftLayout, onRightLayout } = useSideReserve(Boolean(headerLeft), Boolean(headerRight));
  const side = { minWidth: reserve + sidePadding };
  const controlProps = () => ({ tintColor: options.headerTintColor, canGoBack: navigation.canGoBack() });

  return (
    <Header
      {...shared}
      title={getHeaderTitle(options, route.name)}
      headerTitle={
        typeof headerTitle === 'function'
          ? headerTitle
          : ({ children, tintColor = COLORS.onPrimary, allowFontScaling }) => (
              <Text
                role="heading"
                aria-level={1}
                numberOfLines={1}
                adjustsFontSizeToFit
                allowFontScaling={allowFontScaling}
                maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE}
                style={[PAGE_HEADER_TITLE_STYLE, { color: tintColor }]}
              >
                {children}
              </Text>
            )
      }
      headerTitleAlign={HEADER_TITLE_ALIGN}
      headerLeft={headerLeft && (() => <View onLayout={onLeftLayout}>{headerLeft(controlProps())}</View>)}
      headerRight={headerRight && (() => <View onLayout={onRightLayout}>{headerRight(controlProps())}</View>)}
      headerStatusBarHeight={insets.top}
      headerStyle={[options.headerStyle, { height: insets.top + SCREEN_HEADER_HEIGHT }]}
      headerLeftContainerStyle={[side, { paddingLeft: sidePadding }]}
      headerRightContainerStyle={[side, { paddingRight: sidePadding }]}
      headerTitleContainerStyle={styles.title}
    />
  );
}

const styles = StyleSheet.create({ title: { marginHorizontal: 8, minWidth: 0, flexShrink: 1 } });
