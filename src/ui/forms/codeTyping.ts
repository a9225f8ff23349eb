/**
 * How a field takes a code of plain letters and digits. Elsewhere a Vietnamese keyboard makes "HOÁNG" of "HOANGS" and
 * "SỤM" of "SUM5"; on Android it leaves a password that can be read as it is typed. React Native declares that one without
 * the class of a text, so `autoCapitalize` does nothing there: each field makes its own capitals.
 */
export const CODE_TYPING = {
  keyboardType: 'visible-password',
  autoCapitalize: 'characters',
  autoCorrect: false,
} as const;
