export function useKeyboardHeight(): number {
  return 0;
}

export function pressByKeyboard(): void {}
