import * as Sharing from 'expo-sharing';
import { Share } from 'react-native';

/** Does not fail if the user closes the sheet. */
export async function shareText(message: string, title?: string): Promise<void> {
  await Share.share({ message, title }, { dialogTitle: title });
}

export function canShareFiles(): Promise<boolean> {
  return Sharing.isAvailableAsync();
}

/** Accepts only local files. Rejects while another file is being shared. */
export function shareFile(uri: string, options: { mimeType: string; UTI: string; dialogTitle: string }): Promise<void> {
  return Sharing.shareAsync(uri, options);
}
