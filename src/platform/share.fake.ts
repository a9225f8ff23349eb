/*
 * Records the shared text or the file's address for tests and opens no sheet; titles and options
 * are dropped.
 */
import { record } from './testDevice';

export async function shareText(message: string, _title?: string): Promise<void> {
  record('sharedTexts', message);
}

export async function canShareFiles(): Promise<boolean> {
  return true;
}

export async function shareFile(
  uri: string,
  _options: { mimeType: string; UTI: string; dialogTitle: string },
): Promise<void> {
  record('sharedFiles', uri);
}
