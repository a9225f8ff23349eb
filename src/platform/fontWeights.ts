import { Platform, StyleSheet } from 'react-native';

const ANDROID_9 = 28;

/** Before Android 9 the phone's font is regular or bold. Headings, which lie between, are bold there, as in browsers. */
export function keepHeadingsBold() {
  if (Platform.OS === 'android' && Platform.Version < ANDROID_9) {
    StyleSheet.setStyleAttributePreprocessor('fontWeight', (weight) => (weight === '600' ? '700' : weight));
  }
}
