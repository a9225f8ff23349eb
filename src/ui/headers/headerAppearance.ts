import type { NativeStackNavigationOptions } from '@react-navigation/native-stack';
import { ACCOUNT_TYPOGRAPHY } from '../theme/appTheme';
import { SCREEN_HEADER_HEIGHT } from '../theme/screenLayout';
import { COLORS } from '../theme/tokens';

/** Background of round controls on the primary-coloured band. */
export const HEADER_CONTROL_BACKGROUND = 'rgba(255,255,255,0.16)';
export const HOME_HEADER_CONTENT_HEIGHT = SCREEN_HEADER_HEIGHT;
export const HEADER_TITLE_ALIGN = 'center';
/** Headers are low, so with larger text a title would lose most of its words. */
export const HEADER_MAX_TEXT_SCALE = 1.4;
export const PAGE_HEADER_TITLE_STYLE = { ...ACCOUNT_TYPOGRAPHY.title, textAlign: 'center' } as const;

/** Default options of both apps' stacks. */
export const PRIMARY_HEADER_APPEARANCE = {
  headerStyle: { backgroundColor: COLORS.primary },
  headerTintColor: COLORS.onPrimary,
  headerTitleAlign: HEADER_TITLE_ALIGN,
  headerTitleStyle: { ...PAGE_HEADER_TITLE_STYLE, color: COLORS.onPrimary },
  headerShadowVisible: false,
} satisfies NativeStackNavigationOptions;

export const ACCOUNT_HEADER_APPEARANCE = {
  headerTitleStyle: PRIMARY_HEADER_APPEARANCE.headerTitleStyle,
} satisfies NativeStackNavigationOptions;

/** For routes that draw their own top. */
export const HIDDEN_PRIMARY_HEADER = {
  headerShown: false,
  headerStyle: { backgroundColor: 'transparent' },
} satisfies NativeStackNavigationOptions;
