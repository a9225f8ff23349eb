import { PAGE_BACKGROUND } from './tokens';

/** Colours of content: cards, rows, texts and fields. */
export const APP_UI = {
  page: PAGE_BACKGROUND,
  listPage: PAGE_BACKGROUND,
  white: '#FFFFFF',
  ink: '#172137',
  muted: '#64748B',
  border: '#EDF1F7',
  inputBorder: '#DCE5F4',
  blue: '#2665F4',
  link: '#1553FF',
  blueSoft: '#EFF6FF',
  lavender: '#F2F3FF',
  green: '#087F5B',
  greenSoft: '#E9FBF4',
  amber: '#976219',
  amberSoft: '#FFF4D8',
} as const;

export const APP_SURFACE = {
  page: { backgroundColor: APP_UI.page },
  listPage: { backgroundColor: APP_UI.listPage },
  card: { backgroundColor: APP_UI.white, borderRadius: 16, borderWidth: 1, borderColor: APP_UI.border },
  softCard: { backgroundColor: '#F7FAFF', borderRadius: 14, borderWidth: 1, borderColor: '#E2EAF6' },
  /** Styles that use this set the width of the bottom border. */
  row: { backgroundColor: APP_UI.white, borderBottomColor: APP_UI.border },
  input: { backgroundColor: APP_UI.white, borderRadius: 14, borderWidth: 1, borderColor: APP_UI.inputBorder },
  iconTile: {
    width: 36,
    height: 36,
    borderRadius: 12,
    backgroundColor: APP_UI.blueSoft,
    alignItems: 'center',
    justifyContent: 'center',
    flexShrink: 0,
  },
  primaryButton: { minHeight: 52, borderRadius: 14, backgroundColor: APP_UI.blue },
  secondaryButton: {
    minHeight: 52,
    borderRadius: 14,
    backgroundColor: APP_UI.white,
    borderWidth: 1,
    borderColor: APP_UI.inputBorder,
  },
} as const;

export const APP_TEXT = {
  body: { fontSize: 15, lineHeight: 22, fontWeight: '400', color: APP_UI.ink },
  heading: { fontSize: 16, lineHeight: 24, fontWeight: '600', color: APP_UI.ink },
  muted: { fontSize: 13, lineHeight: 19, color: APP_UI.muted },
  amount: { fontSize: 24, lineHeight: 32, fontWeight: '700', color: APP_UI.ink },
} as const;

/** The look of a small control while it is pressed, if it has none of its own. */
export const PRESSED = { opacity: 0.65 } as const;

/** For text inputs whose frame shows the focus: takes away the browser's own ring. */
export const NO_FOCUS_RING = { outlineStyle: 'solid', outlineWidth: 0 } as const;

/** Texts of account, list and form screens. Styles that use them add the colour. */
export const ACCOUNT_TYPOGRAPHY = {
  title: { fontSize: 16, lineHeight: 24, fontWeight: '600', fontStyle: 'normal', letterSpacing: 0 },
  section: { fontSize: 16, lineHeight: 24, fontWeight: '500', fontStyle: 'normal', letterSpacing: 0 },
  value: { fontSize: 15, lineHeight: 22, fontWeight: '400' },
  body: { fontSize: 15, lineHeight: 22, fontWeight: '400' },
  label: { fontSize: 15, lineHeight: 22, fontWeight: '400' },
  caption: { fontSize: 13, lineHeight: 19, fontWeight: '400' },
  empty: { fontSize: 14, fontWeight: '400' },
  numeric: { fontSize: 15, lineHeight: 22, fontWeight: '400' },
  action: { fontSize: 15, lineHeight: 22, fontWeight: '500' },
  amount: { fontSize: 15, lineHeight: 22, fontWeight: '600' },
} as const;
