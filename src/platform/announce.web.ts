/** Browsers announce texts by themselves, by `role` and `aria-live`. */
export function announce(_text: string): void {}
