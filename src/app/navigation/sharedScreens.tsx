import type { SharedSignedInRoutes } from '@/core/screen/routes';
import { pageHeader } from './pageHeader';
import { chat } from './sharedFeatures';
import type { StackScreens } from './stackScreens';

/** The screens that stand in both signed-in stacks. */
export const SHARED_SCREENS: StackScreens<SharedSignedInRoutes> = {
  ChatList: { component: chat.ChatListScreen, options: pageHeader('Tin nhắn') },
  ChatThread: {
    component: chat.ChatThreadScreen,
    getId: ({ params }) => params.rideId ?? params.conversationId, // a message of another conversation opens another page
    options: { title: 'Tin nhắn' },
  },
  BlockedContacts: { component: chat.BlockedContactsScreen, options: pageHeader('Liên hệ đã chặn') },
};
