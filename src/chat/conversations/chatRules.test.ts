import { expect, test } from '@jest/globals';
import { isViewingConversation, setActiveChatFocus } from './activeChatFocus';
import { chatCallHistory } from './callLines';
import { readChatThread } from './chatAnswers';
import { EMPTY_CONTACT_BLOCK, isContactBlockUpdate, newerContactBlock } from './contactBlock';
import { contactUnreadKind, mergeContactUnread } from './contactUnreadRules';
import { mergeChatMessages } from './mergeChatMessages';
import { aMessage, CONVERSATION, cursorOf } from './testChat';

test('messages are sorted by time, and a later copy replaces the earlier one', () => {
  const first = aMessage('a', 1);
  const second = aMessage('b', 2);
  const sameMoment = aMessage('c', 2);
  const timeless = aMessage('0', 0, { createdAt: '' });
  const corrected = { ...first, body: 'Tin đã sửa' };
  expect(mergeChatMessages([timeless, sameMoment, first], [second, corrected])).toEqual([
    corrected,
    second,
    sameMoment,
    timeless,
  ]);
});

test.each([
  // body                              rider's app                     driver's app
  ['Cuộc gọi nhỡ từ tài xế', ['DRIVER', 'missedCall'], ['DRIVER', null]],
  ['Cuộc gọi nhỡ từ khách', ['RIDER', null], ['RIDER', 'missedCall']],
  ['Cuộc gọi đã kết thúc · 12:05', ['DRIVER', null], ['RIDER', null]],
  ['Cuộc gọi đã kết thúc · 1:60', [undefined, null], [undefined, null]],
] as const)('the call line "%s" stands on its side and counts only as a missed call', (body, ...expected) => {
  const line = aMessage('call-1', 1, { senderRole: 'SYSTEM', body });
  const seen = (['rider', 'driver'] as const).map((role) => [
    chatCallHistory(line, role)?.senderRole,
    contactUnreadKind(line, role),
  ]);
  expect(seen).toEqual(expected);
});

test('an answered call is shown with its length; other lines of the system count as messages', () => {
  const body = 'Cuộc gọi đã kết thúc · 12:05';
  expect(chatCallHistory(aMessage('call-1', 1, { senderRole: 'SYSTEM', body }), 'rider')?.body).toBe(
    'Đã gọi 12 phút 5 giây',
  );
  expect(chatCallHistory(aMessage('call-1', 1, { body }), 'rider')).toBeNull(); // A user typed this text.
  expect(contactUnreadKind(aMessage('note', 1, { senderRole: 'SYSTEM' }), 'driver')).toBe('message');
});

test('the newest hundred items after the cursor count as unread', () => {
  const items = Array.from({ length: 150 }, (_, minute) => cursorOf(aMessage(`m${minute}`, minute)));
  const unread = mergeContactUnread(items.slice(0, 80), items.slice(60), items[10]);
  expect(unread.map(({ id }) => id)).toEqual(
    items
      .slice(50)
      .reverse()
      .map(({ id }) => id),
  );
  expect(mergeContactUnread(items, [], items[149])).toEqual([]);
});

test('a block counts only if it is complete and consistent, and an older one changes nothing', () => {
  const block = {
    riderId: 'r',
    driverId: 'd',
    blockedByMe: true,
    blockedByPeer: false,
    contactBlocked: true,
    contactRevision: 3,
  };
  expect(isContactBlockUpdate(block)).toBe(true);
  const broken = [
    { contactBlocked: false },
    { contactRevision: -1 },
    { contactRevision: 1.5 },
    { contactRevision: '3' },
  ];
  for (const fault of [...broken, { riderId: undefined }]) {
    expect(isContactBlockUpdate({ ...block, ...fault })).toBe(false);
  }
  const lifted = { ...EMPTY_CONTACT_BLOCK, contactRevision: 3 };
  expect(newerContactBlock(block, lifted)).toBe(lifted);
  expect(newerContactBlock(block, { ...lifted, contactRevision: 2 })).toBe(block);
});

test('a thread with invalid fields and messages is shown as far as it can be read', () => {
  const answer = {
    rideId: 7,
    canSend: 'yes',
    blockedByMe: true,
    messages: [
      null,
      'Alo',
      { id: 'a', body: 'Alo', kind: 'VIDEO', senderRole: null },
      { id: 'nothing to show', body: 12 },
      { ...aMessage('b', 1), kind: 'LOCATION', attachment: { latitude: 91, longitude: 10 } },
      { body: 'without id' },
    ],
  };
  expect(readChatThread(answer, CONVERSATION)).toEqual({
    conversationId: CONVERSATION,
    rideId: null,
    closedAt: null,
    canSend: false,
    reportedAt: null,
    contactBlock: null,
    messages: [
      { id: 'a', conversationId: CONVERSATION, senderRole: 'SYSTEM', kind: 'TEXT', body: 'Alo', createdAt: '' },
      { ...aMessage('b', 1), kind: 'LOCATION' },
    ],
  });
  expect(readChatThread({ canSend: true }, CONVERSATION)).toMatchObject({ canSend: true, messages: [] });
});

test('without a conversation on the screen, a missing id does not count as being viewed', () => {
  expect([null, '', CONVERSATION].map(isViewingConversation)).toEqual([false, false, false]);
  setActiveChatFocus(CONVERSATION);
  expect([null, 'another', CONVERSATION].map(isViewingConversation)).toEqual([false, false, true]);
  setActiveChatFocus(null);
});
