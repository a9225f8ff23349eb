/** Numbers are pasted with dots, spaces and units. */
export const digitsOf = (text: string): string => text.replace(/[^0-9]/g, '');

/** The digits of an amount in whole dong. Banks write it with decimals ("200.000,00 đ"), which are no part of it. */
export const dongDigitsOf = (text: string): string => digitsOf(text.replace(/[.,][0-9]{1,2}(?=[^0-9]*$)/, ''));
