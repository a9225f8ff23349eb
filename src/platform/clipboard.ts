import * as Clipboard from 'expo-clipboard';

export function setClipboard(text: string): Promise<boolean> {
  return Clipboard.setStringAsync(text);
}

/** Never prompts. */
export function clipboardHasText(): Promise<boolean> {
  return Clipboard.hasStringAsync();
}

/** The phone may tell the user that the clipboard was read. Refused: an empty text. */
export function readClipboard(): Promise<string> {
  return Clipboard.getStringAsync();
}
