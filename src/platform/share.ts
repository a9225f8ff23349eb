import * as Sharing from 'expo-sharing';
import { Share } from 'react-native';

/** Closing the sheet is no error. */
export async function shareText(message: string, title?: string): Promise<void> {
  await Share.share({ message, title }, { dialogTitle: title });
}

export function canShareFiles(): Promise<boolean> {
  return Sharing.isAvailableAsync();
}

/** Takes local files only; rejects while another one is being shared. */
export function shareFile(uri: string, options: { mimeType: string; UTI: string; dialogTitle: string }): Promise<void> {
  return Sharing.shareAsync(uri, options);
}
