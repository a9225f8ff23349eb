// Blocks: rider and driver can stop the other from writing and calling about their ride.
import { z } from 'zod';
import { onePage } from '../base/pages.ts';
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

const PAGE_SIZE = 20;

export const contactBlocks: Resource = {
  routes({ signedIn }) {
    signedIn.get('/chat/rides/:rideId/contact-access', {}, ({ account, params }) => {
      // The same check that `send` makes, so the answer agrees with whether a message would be
      // accepted now.
      const obstacle = whyNoContact(account, conversationOfRide(rideToTalkAbout(account, params.rideId)));
      return obstacle ? refuse(409, obstacle) : { ok: true };
    });

    signedIn.post(
      '/chat/conversations/:id/contact-block',
      { body: z.strictObject({ blocked: z.boolean() }) },
      ({ account, params, body }) => {
        const conversation = conversationOf(account, params.id);
        // `canSend` leaves blocks out. With `whyNoContact` here, a party who has blocked could not
        // remove the block again.
        if (!canSend(account, conversation)) refuse(409, 'Hội thoại của chuyến này đã kết thúc.');
        // Asking for the state that already holds changes nothing: the revision stays and no event
        // goes out.
        setBlocked(account, conversation, body.blocked);
        return blockFor(account, conversation);
      },
    );

    signedIn.get(
      '/chat/blocked-contacts',
      { query: z.strictObject({ cursor: z.string().optional() }) },
      ({ account, query }) => {
        const blocked = conversationsOf(account).filter(({ blockedBy }) => blockedBy.has(account.id));
        // A peer blocked on several rides is listed once, as long as `accountById` gives the same
        // object each time. The empty array drops conversations that have no peer now.
        const peers = new Set(blocked.flatMap((conversation) => peerOf(account, conversation) ?? []));
        const { items, nextCursor } = onePage([...peers], { take: PAGE_SIZE, cursor: query.cursor });
        return { items: items.map(({ id, phone }) => ({ peerId: id, peerPhoneMask: masked(phone) })), nextCursor };
      },
    );

    signedIn.delete('/chat/blocked-contacts/:peerId', {}, ({ account, params }) => {
      // The list shows a peer once for all rides, so removal has to go through all of them too. An
      // id that matches nobody still gets an ok.
      for (const conversation of conversationsOf(account)) {
        if (peerOf(account, conversation)?.id === params.peerId) setBlocked(account, conversation, false);
      }
      return { ok: true };
    });
  },
};

/**
 * '0901234567' becomes '090****567'. There are four stars whatever the length, and a text of fewer
 * than six characters comes back unchanged.
 */
const masked = (phone: string) => phone.replace(/^(.{3}).*(.{3})$/, '$1****$2');
