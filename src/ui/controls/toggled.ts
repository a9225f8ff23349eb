/** For a button that is on or off: phones read the first state, browsers only the second. */
export const toggled = (on: boolean | undefined) => ({ 'aria-selected': on, 'aria-pressed': on });
