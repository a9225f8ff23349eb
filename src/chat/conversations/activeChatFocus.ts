// Which conversation is on the screen: its messages are neither announced nor counted.
let focus: string | null = null;

export function setActiveChatFocus(conversationId: string | null): void {
  focus = conversationId;
}

export const getActiveChatFocus = (): string | null => focus;

export const isViewingConversation = (conversationId: string | null | undefined): boolean =>
  Boolean(conversationId) && conversationId === focus;
