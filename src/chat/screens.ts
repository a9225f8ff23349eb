// Only the navigators import this file, when one of these screens is first opened.
export { BlockedContactsScreen } from './conversations/BlockedContactsScreen';
export { ChatListScreen } from './conversations/ChatListScreen';
export { ChatThreadScreen } from './thread/ChatThreadScreen';
