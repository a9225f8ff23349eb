import { type ReactNode, useState } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, View, type ViewStyle } from 'react-native';
import { APP_TEXT } from '../theme/appTheme';
import {
  SCREEN_CONTROL_SIZE,
  SCREEN_HEADER_GUTTER,
  SCREEN_HEADER_HEIGHT,
  SCREEN_HEADER_ROW_STYLE,
} from '../theme/screenLayout';
import { COLORS } from '../theme/tokens';
import { PAGE_HEADER_TITLE_STYLE } from './headerAppearance';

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
  const [leftWidth, setLeftWidth] = useState(0);
  const [rightWidth, setRightWidth] = useState(0);
  const reserve = Math.max(
    left ? Math.max(SCREEN_CONTROL_SIZE, leftWidth) : 0,
    right ? Math.max(SCREEN_CONTROL_SIZE, rightWidth) : 0,
  );

  return (
    <View style={[styles.row, { paddingHorizontal: gutter, minHeight: contentHeight }, style]}>
      <View style={[styles.titles, reserve > 0 && { marginHorizontal: reserve + 8 }]}>
        <Text
          role="heading"
          aria-level={1}
          numberOfLines={singleLineTitle ? 1 : 2}
          adjustsFontSizeToFit={singleLineTitle}
          style={[PAGE_HEADER_TITLE_STYLE, { color: titleColor }, titleStyle, styles.centred]}
        >
          {title}
        </Text>
        {subtitle ? <Text style={[styles.subtitle, subtitleStyle, styles.centred]}>{subtitle}</Text> : null}
      </View>
      {left && <SideControl style={{ left: gutter }} onWidth={setLeftWidth} control={left} />}
      {right && <SideControl style={{ right: gutter }} onWidth={setRightWidth} control={right} />}
    </View>
  );
}

interface SideControlProps {
  control: ReactNode;
  style: ViewStyle;
  onWidth: (width: number) => void;
}

function SideControl({ control, style, onWidth }: SideControlProps) {
  return (
    <View onLayout={({ nativeEvent }) => onWidth(Math.ceil(nativeEvent.layout.width))} style={[styles.control, style]}>
      {control}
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
