// What a new screen takes:
// - its width and edges: `SCREEN_CONTENT_STYLE`, for forms `FORM_CONTENT_STYLE` (screenLayout.ts);
// - cards, rows and fields: `APP_SURFACE`; texts: `APP_TEXT`, on account, list and form pages `ACCOUNT_TYPOGRAPHY`
//   with a colour (both in appTheme.ts, whose `APP_UI` has the colours of content);
// - everything else, like distances, corners and the colours of brand and states: the tables below.
import { Easing } from 'react-native';

/** The background of every page and of the navigation theme. */
export const PAGE_BACKGROUND = '#FFFFFF';

export const COLORS = {
  primary: '#0068FF',
  primaryPressed: '#075FC4',
  primaryLight: '#E8F5FF',
  primaryDark: '#07367E',
  primaryOverlay18: 'rgba(0,104,255,0.18)',
  primaryOverlay30: 'rgba(0,104,255,0.30)',
  primaryOverlay55: 'rgba(0,104,255,0.55)',
  brandCyan: '#12B8F4',
  brandBlue: '#0068FF',
  brandRoyal: '#164FC8',
  brandNavy: '#07367E',
  action: '#0068FF',
  actionPressed: '#075FC4',
  actionLight: '#E8F5FF',
  text: '#202833',
  textStrong: '#202833',
  muted: '#687280',
  caption: '#687280',
  placeholder: '#929AA5',
  pageBackground: PAGE_BACKGROUND,
  background: '#FFFFFF',
  surface: '#F5F6F8',
  surfaceAlt: '#F5F6F8',
  surfaceSubtle: '#F5F6F8',
  control: '#EEF0F3',
  controlPressed: '#E3E6EB',
  border: '#E2E6EB',
  borderSubtle: '#E9ECF0',
  borderStrong: '#C8CED7',
  primarySoft: '#F2F9FF',
  danger: '#EF4444',
  dangerBg: '#FEF2F2',
  warning: '#F59E0B',
  warningBg: '#FFFBEB',
  warningText: '#92400E',
  success: '#10B981',
  successBg: '#D1FAE5',
  onPrimary: '#FFFFFF',
  onPrimaryMuted: 'rgba(255,255,255,0.78)',
  pinOrigin: '#0068FF',
  pinDest: '#FACC15',
} as const;

export const SPACING = {
  xs: 4,
  sm: 8,
  md: 12,
  lg: 16,
  xl: 20,
  xxl: 24,
  xxxl: 32,
  huge: 48,
  giant: 64,
  mega: 96,
} as const;

export const RADIUS = { badge: 8, button: 12, card: 16, pill: 999 } as const;

export const FONT_SIZE = {
  micro: 11,
  caption: 12,
  small: 13,
  body: 14,
  bodyLg: 15,
  title: 16,
  titleLg: 18,
  headline: 20,
  display: 24,
  hero: 28,
} as const;

export const FONT_WEIGHT = { regular: '400', medium: '500', semibold: '600', bold: '700', black: '800' } as const;

export const LETTER_SPACING = { tight: -0.4, normal: -0.2, wide: 0.5 } as const;

export const MOTION = {
  durationMs: { fast: 150, base: 220, slow: 350, sheet: 280 },
  easing: { ease: Easing.out(Easing.ease), sheet: Easing.bezier(0.25, 0.1, 0.25, 1) },
} as const;

/** Spread into a component's own style. */
export const SHADOW = {
  card: {
    shadowColor: '#202833',
    shadowOpacity: 0.05,
    shadowRadius: 10,
    shadowOffset: { width: 0, height: 3 },
    elevation: 2,
  },
  sheet: {
    shadowColor: '#07367E',
    shadowOpacity: 0.16,
    shadowRadius: 20,
    shadowOffset: { width: 0, height: -4 },
    elevation: 8,
  },
} as const;
