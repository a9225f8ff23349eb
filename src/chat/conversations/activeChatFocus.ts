// The conversation that is on the screen. Its new messages need no notification, and do not count as unread.
let focus: string | null = null;

export function setActiveChatFocus(conversationId: string | null): void {
  focus = conversationId;
}

export const getActiveChatFocus = (): string | null => focus;

export const isViewingConversation = (conversationId: string | null | undefined): boolean =>
  Boolean(conversationId) && conversationId === focus;
