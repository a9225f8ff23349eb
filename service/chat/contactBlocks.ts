// Blocks: rider and driver may close a ride's chat and calls to each other.
import { z } from 'zod';
import { accountById } from '../base/accounts.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import {
  blockFor,
  canSend,
  conversationOf,
  conversationOfRide,
  conversationsOf,
  peerOf,
  rideToTalkAbout,
  setBlocked,
  whyNoContact,
} from './conversation.ts';

const PAGE_LENGTH = 20;

export const contactBlocks: Resource = {
  routes({ signedIn }) {
    signedIn.get('/chat/rides/:rideId/contact-access', {}, ({ account, params }) => {
      const obstacle = whyNoContact(account, conversationOfRide(rideToTalkAbout(account, params.rideId)));
      return obstacle ? refuse(409, obstacle) : { ok: true };
    });

    signedIn.post(
      '/chat/conversations/:id/contact-block',
      { body: z.strictObject({ blocked: z.boolean() }) },
      ({ account, params, body }) => {
        const conversation = conversationOf(account, params.id);
        if (!canSend(account, conversation)) refuse(409, 'Hội thoại của chuyến này đã kết thúc.');
        setBlocked(account, conversation, body.blocked);
        return blockFor(account, conversation);
      },
    );

    signedIn.get(
      '/chat/blocked-contacts',
      { query: z.strictObject({ cursor: z.string().optional() }) },
      ({ account, query }) => {
        const blocked = conversationsOf(account).filter(({ blockedBy }) => blockedBy.has(account.id));
        const peerIds = [...new Set(blocked.map((conversation) => peerOf(account, conversation)?.id))];
        const start = query.cursor === undefined ? 0 : peerIds.indexOf(query.cursor) + 1;
        const page = peerIds.slice(start, start + PAGE_LENGTH);
        return {
          items: page.map((peerId) => ({ peerId, peerPhoneMask: masked(accountById(peerId ?? '')?.phone ?? '') })),
          nextCursor: start + PAGE_LENGTH < peerIds.length ? page.at(-1) : null,
        };
      },
    );

    signedIn.delete('/chat/blocked-contacts/:peerId', {}, ({ account, params }) => {
      for (const conversation of conversationsOf(account)) {
        if (peerOf(account, conversation)?.id === params.peerId) setBlocked(account, conversation, false);
      }
      return { ok: true };
    });
  },
};

const masked = (phone: string) => phone.replace(/^(.{3}).*(.{3})$/, '$1****$2');
