import { AccessibilityInfo } from 'react-native';

let together: string[] = [];

/** Lets the screen reader say a text. What is announced at once is said in one go: one announcement may cut off another. */
export function announce(text: string): void {
  together.push(text);
  if (together.length > 1) return;
  queueMicrotask(() => {
    const texts = together;
    together = [];
    AccessibilityInfo.announceForAccessibility(texts.join('\n'));
  });
}
