import type { SharedSignedInRoutes } from '@/core/screen/routes';
import { pageHeader } from './pageHeader';
import { chat } from './sharedFeatures';
import type { StackScreens } from './stackScreens';

/** The screens that both signed-in stacks have. */
export const SHARED_SCREENS: StackScreens<SharedSignedInRoutes> = {
  ChatList: { component: chat.ChatListScreen, options: pageHeader('Tin nhắn') },
  ChatThread: {
    component: chat.ChatThreadScreen,
    reaches: 'bottom',
    // Each conversation has its own screen: a tapped message must not lead to the conversation that is open already.
    getId: ({ params }) => params.rideId ?? params.conversationId,
    options: { title: 'Tin nhắn' },
  },
  BlockedContacts: { component: chat.BlockedContactsScreen, options: pageHeader('Liên hệ đã chặn') },
};
