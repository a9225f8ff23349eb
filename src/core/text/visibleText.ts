/**
 * Invisible characters in texts that were copied from web pages and chats. Users can neither see nor delete them in a
 * field. A joiner in front of a symbol is kept, because emoji need it.
 */
const INVISIBLE = /[\u00ad\u200b\u200c\u200e\u200f\u202a-\u202e\u2060-\u206f\ufeff]|\u200d(?!\p{S})/gu;

export const visibleText = (text: string): string => text.replace(INVISIBLE, '');
