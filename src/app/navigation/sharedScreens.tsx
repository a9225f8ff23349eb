import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { SharedSignedInRoutes } from '@/core/screen/routes';
import { pageHeader } from './pageHeader';
import { chat } from './sharedFeatures';

const { Group, Screen } = createNativeStackNavigator<SharedSignedInRoutes>();

/** Each conversation has a screen of its own: a tap on another one's message must not end up in the open one. */
const threadId = ({ params }: { params: SharedSignedInRoutes['ChatThread'] }) => params.rideId ?? params.conversationId;

/** The screens that stand in both signed-in stacks. */
export const SHARED_SCREENS = (
  <Group>
    <Screen name="ChatList" component={chat.ChatListScreen} options={pageHeader('Tin nhắn')} />
    <Screen name="ChatThread" component={chat.ChatThreadScreen} getId={threadId} options={{ title: 'Tin nhắn' }} />
    <Screen name="BlockedContacts" component={chat.BlockedContactsScreen} options={pageHeader('Liên hệ đã chặn')} />
  </Group>
);
