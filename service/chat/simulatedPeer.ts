// Answers chat messages if the other party's app is not connected.
import type { Account } from '../base/accounts.ts';
import { after } from '../base/clock.ts';
import { isConnected } from '../base/sockets.ts';
import { type Conversation, peerOf, whyNoContact } from './conversation.ts';
import { post } from './messages.ts';

const ANSWER_AFTER_MS = 3_000;

const ANSWERS = {
  driver: ['Dạ vâng ạ.', 'Tôi đang trên đường, bạn chờ tôi chút nhé.', 'Tôi sắp tới rồi ạ.'],
  rider: ['Vâng, tôi đang đứng chờ.', 'Tôi đứng ngay trước cổng nhé.', 'Vâng, cảm ơn bạn.'],
};

/** The other party answers what `account` has just written. */
export function answerAsPeer(account: Account, conversation: Conversation) {
  const peer = peerOf(account, conversation);
  if (!peer) return;
  after(ANSWER_AFTER_MS, () => {
    const isStillPeer = peerOf(account, conversation)?.id === peer.id; // the ride may have gone to another driver
    if (!isStillPeer || isConnected(peer.id) || whyNoContact(peer, conversation)) return;
    const answers = ANSWERS[peer.role];
    post(peer, conversation, { kind: 'TEXT', body: answers[conversation.messages.length % answers.length] });
  });
}
