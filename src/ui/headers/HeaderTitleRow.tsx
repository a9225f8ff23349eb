import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, View, type ViewStyle } from 'react-native';
import { APP_TEXT } from '../theme/appTheme';
import { SCREEN_HEADER_GUTTER, SCREEN_HEADER_HEIGHT, SCREEN_HEADER_ROW_STYLE } from '../theme/screenLayout';
import { COLORS } from '../theme/tokens';
import { HEADER_MAX_TEXT_SCALE, PAGE_HEADER_TITLE_STYLE } from './headerAppearance';
import { useSideReserve } from './useSideReserve';

interface HeaderTitleRowProps {
  title: string;
  left?: ReactNode;
  right?: ReactNode;
  titleColor?: string;
  titleStyle?: StyleProp<TextStyle>;
  /** One line with smaller letters instead of two lines. */
  singleLineTitle?: boolean;
  subtitle?: string;
  subtitleStyle?: StyleProp<TextStyle>;
  gutter?: number;
  contentHeight?: number;
  style?: StyleProp<ViewStyle>;
}

/** A title that stays centred, whatever stands beside it. */
export function HeaderTitleRow({
  title,
  left,
  right,
  titleColor = COLORS.onPrimary,
  titleStyle,
  singleLineTitle = false,
  subtitle,
  subtitleStyle,
  gutter = SCREEN_HEADER_GUTTER,
  contentHeight = SCREEN_HEADER_HEIGHT,
  style,
}: HeaderTitleRowProps) {
  const { reserve, onLeftLayout, onRightLayout } = useSideReserve(Boolean(left), Boolean(right));

  return (
    <View style={[styles.row, { paddingHorizontal: gutter, minHeight: contentHeight }, style]}>
      {left && (
        <View onLayout={onLeftLayout} style={[styles.control, { left: gutter }]}>
          {left}
        </View>
      )}
      <View style={[styles.titles, reserve > 0 && { marginHorizontal: reserve + 8 }]}>
        <Text
          role="heading"
          aria-level={1}
          numberOfLines={singleLineTitle ? 1 : 2}
          adjustsFontSizeToFit={singleLineTitle}
          maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE}
          style={[PAGE_HEADER_TITLE_STYLE, { color: titleColor }, titleStyle, styles.centred]}
        >
          {title}
        </Text>
        {subtitle ? <Text style={[styles.subtitle, subtitleStyle, styles.centred]}>{subtitle}</Text> : null}
      </View>
      {right && (
        <View onLayout={onRightLayout} style={[styles.control, { right: gutter }]}>
          {right}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { ...SCREEN_HEADER_ROW_STYLE, paddingVertical: 6 },
  titles: { flex: 1 },
  centred: { textAlign: 'center' },
  subtitle: { ...APP_TEXT.muted, color: COLORS.muted, marginTop: 3 },
  control: { position: 'absolute', top: 0, bottom: 0, flexDirection: 'row', alignItems: 'center' },
});
