import { PAGE_BACKGROUND } from '../theme/tokens';

/** Colours of the rider's list pages. */
export const RIDER_PAGE = {
  background: PAGE_BACKGROUND,
  blue: '#0054D8',
  ink: '#182239',
  muted: '#64748B',
  lavender: '#EFEEFF',
  border: '#EDF1F7',
} as const;
