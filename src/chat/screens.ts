// Loaded by the navigators alone, when one of these screens is opened.
export { BlockedContactsScreen } from './conversations/BlockedContactsScreen';
export { ChatListScreen } from './conversations/ChatListScreen';
export { ChatThreadScreen } from './thread/ChatThreadScreen';
