import { AccessibilityInfo } from 'react-native';

let together: string[] = [];

/**
 * Lets the screen reader say a text. Texts of the same moment are joined, because one announcement can cut off another.
 */
export function announce(text: string): void {
  together.push(text);
  if (together.length > 1) return;
  queueMicrotask(() => {
    const texts = together;
    together = [];
    AccessibilityInfo.announceForAccessibility(texts.join('\n'));
  });
}
