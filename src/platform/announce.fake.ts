/*
 * Hands the text to `record` under `announcedTexts`, not to a screen reader.
 */
import { record } from './testDevice';

export function announce(text: string): void {
  record('announcedTexts', text);
}
