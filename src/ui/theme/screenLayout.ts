import type { ViewStyle } from 'react-native';
import { isIpad } from '@/platform/tablet';

/** iPads drop the width limits of phones and Android tablets. */
export const IS_IPAD = isIpad;

export const SCREEN_GUTTER = IS_IPAD ? 24 : 16;
export const SCREEN_HEADER_GUTTER = 16;
export const SCREEN_HEADER_HEIGHT = 56;
export const SCREEN_CONTROL_SIZE = 44;
export const CONTENT_MAX_WIDTH = 1040;
export const FORM_MAX_WIDTH = 640;
export const MODAL_MAX_WIDTH = 600;

/** Full width up to `maxWidth`, centred. */
const column = (maxWidth: number) =>
  ({ width: '100%', maxWidth: IS_IPAD ? undefined : maxWidth, alignSelf: 'center' }) satisfies ViewStyle;

export const SCREEN_CONTENT_STYLE = {
  ...column(CONTENT_MAX_WIDTH),
  paddingHorizontal: SCREEN_GUTTER,
  paddingTop: SCREEN_GUTTER,
  paddingBottom: 32,
} satisfies ViewStyle;

export const FORM_CONTENT_STYLE = { ...SCREEN_CONTENT_STYLE, ...column(FORM_MAX_WIDTH) } satisfies ViewStyle;

export const DRIVER_CONTENT_STYLE = {
  ...SCREEN_CONTENT_STYLE,
  paddingHorizontal: IS_IPAD ? 24 : 12,
  paddingTop: IS_IPAD ? 24 : 8,
} satisfies ViewStyle;

/** Content of a scroll area that shows a single piece in its middle. */
export const EMPTY_CONTENT_STYLE = {
  flexGrow: 1,
  justifyContent: 'center',
  paddingTop: 0,
  paddingBottom: 0,
} satisfies ViewStyle;

export const SCREEN_HEADER_ROW_STYLE = {
  ...column(CONTENT_MAX_WIDTH),
  minHeight: SCREEN_HEADER_HEIGHT,
  paddingHorizontal: SCREEN_HEADER_GUTTER,
  flexDirection: 'row',
  alignItems: 'center',
  gap: 8,
} satisfies ViewStyle;

export const SCREEN_HEADER_CONTROL_STYLE = {
  minWidth: SCREEN_CONTROL_SIZE,
  minHeight: SCREEN_CONTROL_SIZE,
  alignItems: 'center',
  justifyContent: 'center',
  flexShrink: 0,
} satisfies ViewStyle;

export const SCREEN_HEADER_BACK_STYLE = {
  ...SCREEN_HEADER_CONTROL_STYLE,
  alignItems: 'flex-start',
} satisfies ViewStyle;
