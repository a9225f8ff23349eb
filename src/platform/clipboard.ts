import * as Clipboard from 'expo-clipboard';
import { Platform } from 'react-native';
import { announce } from './announce';

const ANDROID_13 = 33;

export async function setClipboard(text: string): Promise<boolean> {
  const isCopied = await Clipboard.setStringAsync(text);
  // Since Android 13, the phone itself tells the user that a text was copied.
  const phoneSaysSo = Platform.OS === 'android' && Platform.Version >= ANDROID_13;
  if (isCopied && text !== '' && !phoneSaysSo) announce('Đã chép');
  return isCopied;
}

/** Never shows a message of the phone. */
export function clipboardHasText(): Promise<boolean> {
  return Clipboard.hasStringAsync();
}

/** Some phones tell the user that the clipboard was read. Returns an empty text if the user refuses. */
export function readClipboard(): Promise<string> {
  return Clipboard.getStringAsync();
}
