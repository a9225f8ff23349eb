import { Platform, StyleSheet } from 'react-native';

const ANDROID_9 = 28;

/** Before Android 9 the phone's font has only two weights, and headings would be regular. This makes them bold. */
export function keepHeadingsBold() {
  if (Platform.OS === 'android' && Platform.Version < ANDROID_9) {
    StyleSheet.setStyleAttributePreprocessor('fontWeight', (weight) => (weight === '600' ? '700' : weight));
  }
}
