// The chat of a ride: conversations, messages, and what has been read.
import { z } from 'zod';
import type { Account } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { time, uuid } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { type Resource, refuseFaulty } from '../base/routes.ts';
import { receiveForm, sendPicture, storePicture } from '../base/uploads.ts';
import {
  blockFor,
  type Conversation,
  canSend,
  closedAtFor,
  conversationOf,
  conversationOfRide,
  conversationsOf,
  findConversation,
  type Message,
  messagesFor,
  peerOf,
  rideToTalkAbout,
  whyNoContact,
} from './conversation.ts';
import { messageView, photo, post, sharedPlace } from './messages.ts';
import { markAllRead, markRead, unreadOf } from './reading.ts';
import { answerAsPeer } from './simulatedPeer.ts';

const LONGEST_TEXT = 2_000;

/**
 * All four fields are required, and strict objects refuse unknown ones, so a position without
 * `accuracy` gets no further than the schema.
 */
const sharedPosition = z.strictObject({
  latitude: z.number().min(-90).max(90),
  longitude: z.number().min(-180).max(180),
  accuracy: z.number().nonnegative(),
  sampledAt: time,
});

export const chat: Resource = {
  routes({ signedIn }) {
    // Newest first. A conversation without messages is placed by the time it was made, since
    // `rowFor` falls back to that.
    signedIn.get('/chat/conversations', {}, ({ account }) =>
      conversationsOf(account)
        .map((conversation) => rowFor(account, conversation))
        .sort((a, b) => b.lastMessageAt.localeCompare(a.lastMessageAt)),
    );

    signedIn.post('/chat/rides/:rideId/open', {}, ({ account, params }) => {
      // `rideToTalkAbout` has to run first: it refuses outsiders before `conversationOfRide` can
      // make a conversation for the ride.
      const conversation = conversationOfRide(rideToTalkAbout(account, params.rideId));
      return {
        conversationId: conversation.id,
        canSend: canSend(account, conversation),
        reportedAt: conversation.reportedAt.get(account.id) ?? null,
        peerPhone: peerOf(account, conversation)?.phone ?? null,
      };
    });

    signedIn.get('/chat/conversations/:id/messages', {}, ({ account, params }) => {
      // Former drivers pass this check too. The fields below are worked out per account, so they
      // get their own closing time and only the messages of their time.
      const conversation = conversationOf(account, params.id);
      return {
        rideId: conversation.rideId,
        closedAt: closedAtFor(account, conversation),
        canSend: canSend(account, conversation),
        reportedAt: conversation.reportedAt.get(account.id) ?? null,
        messages: messagesFor(account, conversation).map((message) => messageView(conversation, message)),
        ...blockFor(account, conversation),
      };
    });

    signedIn.post(
      '/chat/conversations/:id/messages',
      { body: z.strictObject({ body: z.string() }) },
      ({ account, params, body }) => {
        // The trimmed text is what gets checked and stored, so a message of spaces counts as
        // empty.
        const text = body.body.trim();
        if (text === '') refuse(400, 'Tin nhắn chưa có nội dung.');
        // Spreading counts code points instead of UTF-16 units: an emoji such as 😀 has a length of
        // 2 but counts once. Exactly 2,000 pass, 2,001 do not.
        if ([...text].length > LONGEST_TEXT)
          refuse(400, 'Tin nhắn dài quá 2.000 ký tự. Vui lòng chia thành nhiều tin.');
        return send(account, conversationOf(account, params.id), { kind: 'TEXT', body: text });
      },
    );

    signedIn.post('/chat/conversations/:id/images', {}, async ({ account, params, request }) => {
      const { content, fields } = await receiveForm(request);
      // `data` is undefined if the field is absent or no UUID, so one check covers both.
      const clientRequestId = uuid.safeParse(fields.clientRequestId).data;
      if (clientRequestId === undefined) refuseFaulty(request, 'The form needs a clientRequestId before the file.');
      const conversation = conversationOf(account, params.id);
      // The picture is stored inside the callback, which `sendOnce` runs only for a new key. A
      // repeated upload therefore leaves no second file.
      return sendOnce(account, conversation, clientRequestId, () => photo(storePicture('chat', content)));
    });

    signedIn.post(
      '/chat/conversations/:id/locations',
      { body: z.strictObject({ location: sharedPosition, clientRequestId: uuid }) },
      ({ account, params, body }) => {
        // Only the coordinates go into the message. `accuracy` and `sampledAt` are checked by the
        // schema and then dropped.
        const { latitude, longitude } = body.location;
        return sendOnce(account, conversationOf(account, params.id), body.clientRequestId, () =>
          sharedPlace(latitude, longitude),
        );
      },
    );

    signedIn.get('/chat/conversations/:id/messages/:messageId/image', {}, ({ account, params, reply }) => {
      // Searches only the messages that the account may see, so a driver cannot fetch a photo from
      // another driver's time by its id.
      const messages = messagesFor(account, conversationOf(account, params.id));
      // An unknown id and a message that is no photo both end up as null here.
      return sendPicture(reply, messages.find(({ id }) => id === params.messageId)?.picturePath ?? null);
    });

    signedIn.post(
      '/chat/conversations/:id/read',
      { body: z.strictObject({ messageId: z.string() }) },
      ({ account, params, body }) => ({
        readThrough: markRead(account, conversationOf(account, params.id), body.messageId),
      }),
    );

    // Covers former drivers' conversations as well. Those where `markAllRead` gives null are left
    // out of the receipts.
    signedIn.post('/chat/read-all', { body: z.strictObject({}) }, ({ account }) => ({
      receipts: conversationsOf(account)
        .map((conversation) => ({
          rideId: conversation.rideId,
          conversationId: conversation.id,
          readThrough: markAllRead(account, conversation),
        }))
        .filter(({ readThrough }) => readThrough !== null),
    }));

    signedIn.get('/chat/rides/:rideId/unread', {}, ({ account, params }) => {
      rideToTalkAbout(account, params.rideId);
      // Uses `findConversation`, not `conversationOfRide`, so that asking for the unread count
      // does not make a conversation. Without one the answer has the same fields, empty.
      const conversation = findConversation(account, params.rideId);
      return conversation
        ? { conversationId: conversation.id, ...unreadOf(account, conversation) }
        : { conversationId: null, readThrough: null, unreadMessages: [], missedCalls: [] };
    });

    signedIn.post(
      '/chat/conversations/:id/report',
      { body: z.strictObject({ reason: z.string().optional() }) },
      ({ account, params }) => {
        const { reportedAt } = conversationOf(account, params.id);
        // The first report sets the time and later ones keep it. Each account has its own entry,
        // so one party's report does not show up for the other.
        reportedAt.set(account.id, reportedAt.get(account.id) ?? timeText());
        return { reportedAt: reportedAt.get(account.id) };
      },
    );
  },
};

/**
 * Builds the list entry from the account's own point of view: a former driver sees the last
 * message of their time, not the latest of all. Without a present driver the rider has no peer, so
 * a general name and an empty phone number are shown.
 */
function rowFor(account: Account, conversation: Conversation) {
  const latest = messagesFor(account, conversation).at(-1);
  const peer = peerOf(account, conversation);
  return {
    id: conversation.id,
    rideId: conversation.rideId,
    peerName: peer?.name ?? (account.role === 'driver' ? 'Khách hàng' : 'Tài xế'),
    peerPhone: peer?.phone ?? '',
    lastMessageAt: latest?.createdAt ?? conversation.createdAt,
    lastMessage: latest ? { kind: latest.kind, body: latest.body } : null,
    closedAt: closedAtFor(account, conversation),
    canSend: canSend(account, conversation),
  };
}

/**
 * Taken from the signature of `post`, because messages.ts does not export its own type.
 */
type Content = Parameters<typeof post>[2];

/**
 * The obstacle is checked before anything is stored, so a refused message leaves no trace and
 * raises no event. `answerAsPeer` runs after `post`, when the message is already in the
 * conversation.
 */
function send(account: Account, conversation: Conversation, content: Content) {
  const obstacle = whyNoContact(account, conversation);
  if (obstacle) refuse(409, obstacle);
  const message = post(account, conversation, content);
  answerAsPeer(account, conversation);
  return messageView(conversation, message);
}

/** Sends a message. A repeated request is answered with the first message, even if the conversation has ended since. */
function sendOnce(account: Account, conversation: Conversation, clientRequestId: string, content: () => Content) {
  const isRepetition = (message: Message) => message.clientRequestId === clientRequestId;
  // The lookup comes before `send` and its check for obstacles, so a repetition is answered even
  // under a block. Nothing is awaited between this search and the storing, so two requests with
  // the same key cannot both find it missing.
  const known = messagesFor(account, conversation).find(isRepetition);
  return known ? messageView(conversation, known) : send(account, conversation, { ...content(), clientRequestId });
}
