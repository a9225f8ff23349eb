/**
 * For a field that takes a code of plain letters and digits. A Vietnamese keyboard would turn "HOANGS" into "HOÁNG" and
 * "SUM5" into "SỤM"; on Android it leaves the text of a visible password as it is typed. React Native declares such a
 * field without the class of a text, so `autoCapitalize` does nothing there: each field makes its own capitals.
 */
export const CODE_TYPING = {
  keyboardType: 'visible-password',
  autoCapitalize: 'characters',
  autoCorrect: false,
} as const;
