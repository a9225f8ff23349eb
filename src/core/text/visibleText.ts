/**
 * What web pages and chats put between the letters that are copied from them. It cannot be seen in a field, nor deleted. The
 * joiner in front of a symbol stays: emoji are made with it.
 */
const INVISIBLE = /[\u00ad\u200b\u200c\u200e\u200f\u202a-\u202e\u2060-\u206f\ufeff]|\u200d(?!\p{S})/gu;

export const visibleText = (text: string): string => text.replace(INVISIBLE, '');
