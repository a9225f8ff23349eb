/*
 * Keeps the clipboard as one string in memory, which the reset callback empties so that texts do
 * not leak between tests.
 */
import { onTestReset } from './testDevice';

let content = '';
onTestReset(() => {
  content = '';
});

export async function setClipboard(text: string): Promise<boolean> {
  content = text;
  return true;
}

export async function clipboardHasText(): Promise<boolean> {
  return content !== '';
}

export async function readClipboard(): Promise<string> {
  return content;
}
