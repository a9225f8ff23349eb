/*
 * Shares through the browser's own sheet, and without one copies a text or downloads a file. Each
 * call is recorded for tests before anything can fail. `unlessClosed` treats a closed sheet as
 * success and passes other errors on to the caller.
 */
import { showAlert } from './alert.web';
import { setClipboard } from './clipboard.web';
import { readBlob } from './memoryFiles';
import { record } from './testDevice';

export async function shareText(message: string, title?: string): Promise<void> {
  record('sharedTexts', message);
  if (navigator.share) return unlessClosed(navigator.share({ text: message, title }));
  if (!(await setClipboard(message))) throw new Error('The browser neither shares nor copies.');
  showAlert('Đã sao chép');
}

/**
 * A browser that cannot share files downloads them instead.
 */
export async function canShareFiles(): Promise<boolean> {
  return true;
}

export async function shareFile(
  uri: string,
  options: { mimeType: string; UTI: string; dialogTitle: string },
): Promise<void> {
  record('sharedFiles', uri);
  // The part after the last slash names the file: `a/b/trip.m4a` gives `trip.m4a`.
  const name = uri.split('/').pop() ?? 'file';
  const file = new File([await readBlob(uri)], name, { type: options.mimeType });
  // Asked with the file itself, as a browser may share texts but not files of this type.
  if (navigator.canShare?.({ files: [file] })) {
    return unlessClosed(navigator.share({ files: [file], title: options.dialogTitle }));
  }
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  // The browser reads the address after the click, so it must stay valid for a while.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}

/** Does not fail if the user closes the sheet. */
async function unlessClosed(sharing: Promise<void>): Promise<void> {
  await sharing.catch((error: unknown) => {
    if (!(error instanceof DOMException && error.name === 'AbortError')) throw error;
  });
}
