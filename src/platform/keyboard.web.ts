import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import type { HostInstance, TextInputProps } from 'react-native';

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

export function useKeysOver(isInFront: boolean, close: () => void): RefObject<HostInstance | null> {
  const layer = useRef<HostInstance>(null);

  useEffect(() => {
    const opener = focused.at(-1);
    elementOf(layer)?.querySelector('button')?.focus();
    return () => opener?.focus();
  }, []);

  const onKey = useEffectEvent(({ key }: KeyboardEvent) => {
    const inFront = [...document.querySelectorAll('[aria-modal]')].at(-1); // dialogs come after the page
    if (key === 'Escape' && inFront === elementOf(layer)) close();
  });
  useEffect(() => {
    if (!isInFront) return;
    const listen = (event: KeyboardEvent) => onKey(event);
    document.addEventListener('keydown', listen);
    return () => document.removeEventListener('keydown', listen);
  }, [isInFront]);

  return layer;
}

const elementOf = ({ current }: RefObject<HostInstance | null>) => current as unknown as HTMLElement | null;

const PRESSED_BY: Record<string, string[]> = { Enter: ['link'], ' ': ['checkbox', 'radio', 'switch'] };

/** Called once. */
export function serveKeyboard(): void {
  document.addEventListener('keydown', press, { capture: true }); // the controls keep the event to themselves
  document.addEventListener('keydown', findFocus, { capture: true });
  document.addEventListener('focusin', noteFocus);
  document.addEventListener('mouseup', forgetFocus, { capture: true });
}

/** The library behind the browser's controls lets keys press buttons only, and Enter what can be ticked. */
function press(event: KeyboardEvent) {
  const { target, key, repeat } = event;
  if (!(target instanceof HTMLElement) || repeat) return;
  const isOwnControl = target instanceof HTMLInputElement || target instanceof HTMLAnchorElement;
  if (isOwnControl || !PRESSED_BY[key]?.includes(target.role ?? '')) return;
  event.preventDefault(); // a blank would scroll the page
  target.click();
}

let focused: HTMLElement[] = []; // what has had the focus, the latest last
let isTabbing = false; // until the next control has the focus: where Tab leaves the last one, none has

function noteFocus({ target }: FocusEvent) {
  isTabbing = false;
  const earlier = focused.filter((element) => element.isConnected && element !== target);
  focused = [...earlier, target as HTMLElement];
}

const isFocusLost = () => document.activeElement === document.body;

/** Also after a click on a text: browsers go on from there by themselves. */
function forgetFocus() {
  if (isFocusLost()) focused = [];
}

/**
 * The focus is lost with a dialog whose opener cannot take it back, being disabled for example. Tab then leads to where it
 * was before, and not to the top of the page.
 */
function findFocus(event: KeyboardEvent) {
  if (event.key !== 'Tab') return;
  if (isTabbing) forgetFocus(); // then the next one is the first
  isTabbing = !isFocusLost();
  if (isTabbing) return;
  for (const element of [...focused].reverse()) {
    element.focus();
    if (!isFocusLost()) return event.preventDefault();
  }
}
