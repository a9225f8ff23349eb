/**
 * What web pages and chats put between the letters that are copied from them. It cannot be seen in a field, nor deleted. The
 * joiners stay: emoji are made with them.
 */
const INVISIBLE = /[\u00ad\u200b\u200e\u200f\u202a-\u202e\u2060-\u206f\ufeff]/g;

export const visibleText = (text: string): string => text.replace(INVISIBLE, '');
