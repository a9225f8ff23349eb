/** For a button that is on or off. Phones read `aria-selected`, browsers only `aria-pressed`. */
export const toggled = (on: boolean | undefined) => ({ 'aria-selected': on, 'aria-pressed': on });
