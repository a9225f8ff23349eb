/** Browsers announce texts by themselves, thanks to `role` and `aria-live`. */
export function announce(_text: string): void {}
