import * as Clipboard from 'expo-clipboard';
import { Platform } from 'react-native';
import { announce } from './announce';

const ANDROID_13 = 33;

export async function setClipboard(text: string): Promise<boolean> {
  const isCopied = await Clipboard.setStringAsync(text);
  const phoneSaysSo = Platform.OS === 'android' && Platform.Version >= ANDROID_13;
  if (isCopied && text !== '' && !phoneSaysSo) announce('Đã chép');
  return isCopied;
}

/** Never prompts. */
export function clipboardHasText(): Promise<boolean> {
  return Clipboard.hasStringAsync();
}

/** The phone may tell the user that the clipboard was read. Refused: an empty text. */
export function readClipboard(): Promise<string> {
  return Clipboard.getStringAsync();
}
