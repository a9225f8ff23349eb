import type { TextInputProps } from 'react-native';

/** Browsers make room for their keyboard themselves. */
export function useKeyboardHeight(): number {
  return 0;
}

/** Shift and Enter begin a new line. */
export const sendByKey = (send: () => void): TextInputProps => ({
  onKeyPress(event) {
    const { key, shiftKey, isComposing } = event.nativeEvent as unknown as KeyboardEvent;
    if (key !== 'Enter' || shiftKey || isComposing) return;
    event.preventDefault();
    send();
  },
});

const PRESSED_BY: Record<string, string[]> = { Enter: ['link'], ' ': ['checkbox', 'radio', 'switch'] };

/** Called once. The library behind the browser's controls lets keys press buttons only, and Enter what can be ticked. */
export function pressByKeyboard(): void {
  document.addEventListener('keydown', press, { capture: true }); // the controls keep the event to themselves
}

function press(event: KeyboardEvent) {
  const { target, key, repeat } = event;
  if (!(target instanceof HTMLElement) || repeat) return;
  const isOwnControl = target instanceof HTMLInputElement || target instanceof HTMLAnchorElement;
  if (isOwnControl || !PRESSED_BY[key]?.includes(target.role ?? '')) return;
  event.preventDefault(); // a blank would scroll the page
  target.click();
}
