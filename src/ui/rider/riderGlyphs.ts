/** Drawn on 24 by 24 units, as lines 1.8 wide with round ends; the filled ones are named in `FILLED_GLYPHS`. */
const SHAPES = {
  'chevron-back': 'M15 4L7 12l8 8',
  'chevron-forward': 'M9 5l7 7-7 7',
  'arrow-forward': 'M4 12h16M14 6l6 6-6 6',
  options: 'M3 6h18M3 12h18M3 18h18M8 4v4M16 10v4M9 16v4',
  document:
    'M14 2.5H7a2 2 0 0 0-2 2v15a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2v-12zM14 2.5v5h5M8.5 11.5h7M8.5 14.5h7M8.5 17.5h4',
  chat: 'M12 3a8.5 8.5 0 1 1-4.2 15.9L3.2 20.8l1.5-5A8.5 8.5 0 0 1 12 3zM8.5 11.5h.01M12 11.5h.01M15.5 11.5h.01',
  'checkmark-done': 'M2 12.5l4.5 5L15 7M13 16.5l1.5 1.5L22 9',
  sparkles: 'M12 2c1 6.2 3.8 9 10 10-6.2 1-9 3.8-10 10-1-6.2-3.8-9-10-10 6.2-1 9-3.8 10-10z',
  car: 'M5 10l1.7-4.6A2 2 0 0 1 8.6 4h6.8a2 2 0 0 1 1.9 1.4L19 10M4 10h16a1.5 1.5 0 0 1 1.5 1.5V17a1 1 0 0 1-1 1h-17a1 1 0 0 1-1-1v-5.5a1.5 1.5 0 0 1 1.5-1.5zM5.5 18v2.5M18.5 18v2.5M6 13.5h2M16 13.5h2M10.5 15.3h3',
  bike: 'M1 16a4 4 0 1 0 8 0a4 4 0 1 0-8 0M15 16a4 4 0 1 0 8 0a4 4 0 1 0-8 0M5 16l3.5-6.5L12 16zM8.5 9.5h7L12 16M8.5 9.5L7.5 7M5.5 7h4M13.5 5.5h2L19 16',
  'flash-outline': 'M14 2L4.5 13.5H11L9.5 22 19.5 10H13z',
  'search-outline': 'M2 10a8 8 0 1 0 16 0a8 8 0 1 0-16 0M15.7 15.7L21.5 21.5',
  'person-outline': 'M8 7a4 4 0 1 0 8 0a4 4 0 1 0-8 0M4 21v-1a6 6 0 0 1 6-6h4a6 6 0 0 1 6 6v1',
  'time-outline': 'M2 12a10 10 0 1 0 20 0a10 10 0 1 0-20 0M12 6v6l4 3',
  'wallet-outline': 'M5 5h14a3 3 0 0 1 3 3v9a3 3 0 0 1-3 3H5a3 3 0 0 1-3-3V8a3 3 0 0 1 3-3zM2 9.5h20M15.5 15.5h3',
  'pricetag-outline':
    'M3 4.5V11l10.3 10.3a2 2 0 0 0 2.8 0l5.2-5.2a2 2 0 0 0 0-2.8L11 3H4.5A1.5 1.5 0 0 0 3 4.5zM7.5 7.5h.01',
  'gift-outline':
    'M4 12v8a1 1 0 0 0 1 1h14a1 1 0 0 0 1-1v-8M2.5 8h19v4h-19zM12 8v13M12 8C10.5 4 6 1.8 5.8 4.8 5.7 7 8.5 8 12 8zM12 8c1.5-4 6-6.2 6.2-3.2C18.3 7 15.5 8 12 8z',
  'calendar-outline':
    'M5 4.5h14a2 2 0 0 1 2 2v13a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-13a2 2 0 0 1 2-2zM8 2.5v4M16 2.5v4M3 10h18M7.5 14h.01M12 14h.01M16.5 14h.01M7.5 17.5h.01M12 17.5h.01M16.5 17.5h.01',
  'location-outline':
    'M12 22s7.5-6.6 7.5-12.2a7.5 7.5 0 0 0-15 0C4.5 15.4 12 22 12 22zM9 9.8a3 3 0 1 0 6 0a3 3 0 1 0-6 0',
  'notifications-outline': 'M12 2v2M12 4a6 6 0 0 1 6 6v3.5l2.5 4h-17l2.5-4V10a6 6 0 0 1 6-6zM9.5 21h5',
  'qr-code-outline':
    'M3 3h6v6H3zM15 3h6v6h-6zM3 15h6v6H3zM13 12.5h2.5M20 12.5h1M12.5 16.5v4M16.5 16.5h4.5M16.5 20.5h.01M20.5 20.5h.01',
  'help-buoy-outline':
    'M2 12a10 10 0 1 0 20 0a10 10 0 1 0-20 0M7 12a5 5 0 1 0 10 0a5 5 0 1 0-10 0M4.9 4.9l3.6 3.6M15.5 15.5l3.6 3.6M19.1 4.9l-3.6 3.6M8.5 15.5l-3.6 3.6',
  'log-out-outline': 'M10 3H5a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h5M9 12h12M16 7l5 5-5 5',
  'home-outline': 'M2.5 11L12 3l9.5 8M5 9.5V20a1 1 0 0 0 1 1h12a1 1 0 0 0 1-1V9.5M9.5 21v-6.5h5V21',
  home: 'M12 2L1.8 10.8 4 11.8v8.7A1.5 1.5 0 0 0 5.5 22h4v-6.5h5V22h4a1.5 1.5 0 0 0 1.5-1.5v-8.7l2.2-1z',
  'newspaper-outline':
    'M6.8 18.2a2.2 2.2 0 0 1-4.4 0V9.5h4.4M6.8 18.2V5.5a1.5 1.5 0 0 1 1.5-1.5H20a1.5 1.5 0 0 1 1.5 1.5v12.6a2.3 2.3 0 0 1-2.3 2.3H4.6M10.5 7.5h7.2v4h-7.2zM10.5 14.5h7.2M10.5 17.3h4.5',
  'settings-outline': `${gear()}M8 12a4 4 0 1 0 8 0a4 4 0 1 0-8 0`,
  'shield-checkmark': 'M12 1.5l8.5 3.2v6.6c0 5.4-3.5 9.2-8.5 11.2-5-2-8.5-5.8-8.5-11.2V4.7z',
  brand: 'M4.7 8.7a8 8 0 0 1 14.6 0M7 13.5h14M17 9.5l4 4-4 4M2.5 13.5h1.5M1.5 17.5h4',
};

export const RIDER_GLYPHS = {
  ...SHAPES,
  flash: SHAPES['flash-outline'],
  time: SHAPES['time-outline'],
  newspaper: SHAPES['newspaper-outline'],
  /** Head and shoulders; the disc behind them is drawn by the glyph. */
  'person-circle': 'M8 8a4 4 0 1 0 8 0a4 4 0 1 0-8 0M5.2 18.5a6.8 5.2 0 0 1 13.6 0A9.4 9.4 0 0 1 5.2 18.5z',
};

export type RiderGlyphName = keyof typeof RIDER_GLYPHS;

export const FILLED_GLYPHS: readonly RiderGlyphName[] = ['home', 'flash', 'shield-checkmark'];

/** A gear with eight teeth. Each tooth has four corners, and there is a corner every 11.25 degrees. */
function gear() {
  const corners = Array.from({ length: 32 }, (_, index) => {
    const distance = [8.5, 10.5, 10.5, 8.5][index % 4] as number;
    const angle = (index * Math.PI) / 16;
    return `${(12 + distance * Math.sin(angle)).toFixed(2)} ${(12 - distance * Math.cos(angle)).toFixed(2)}`;
  });
  return `M${corners.join('L')}z`;
}
