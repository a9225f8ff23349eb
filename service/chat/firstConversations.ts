// The conversations of the finished rides that the first accounts start with.
import { findAccount, RIDER_PHONE } from '../base/accounts.ts';
import type { Resource } from '../base/routes.ts';
import { type Ride, ridesOf } from '../rides/ride.ts';
import { conversationOfRide, partiesOf } from './conversation.ts';
import { callLine, sharedPlace, store } from './messages.ts';
import { samplePhoto } from './playing.ts';
import { markAllRead } from './reading.ts';

export const firstConversations: Resource = {
  seed() {
    const rider = findAccount('rider', RIDER_PHONE);
    // Without the rider's account there is nothing to fill in.
    for (const ride of rider ? ridesOf(rider.id) : []) talkDuring(ride);
  },
  routes() {},
};

function talkDuring(ride: Ride) {
  const conversation = conversationOfRide(ride);
  const acceptedAtMs = Date.parse(ride.acceptedAt ?? ride.createdAt);
  // The ids come from the ride, as in `call-missed-` plus its id. They replace the random id in
  // `store` and differ between rides.
  const call = (name: string, talkedSec: number | null) =>
    callLine({ id: `${name}-${ride.id}`, callerRole: 'DRIVER', talkedSec });
  const text = (senderRole: 'DRIVER' | 'RIDER', body: string) => ({ senderRole, kind: 'TEXT' as const, body });

  // Seconds after the acceptance, in rising order: `store` appends, and would push an earlier time
  // to 1 ms after the message before it. Null gives a missed call, 42 an ended one of 0:42.
  const talk: [afterSec: number, message: Parameters<typeof store>[1]][] = [
    [20, text('DRIVER', 'Chào bạn, tôi đang tới, khoảng 4 phút nữa nhé.')],
    [45, text('RIDER', 'Vâng, tôi đứng ngay trước cổng chính.')],
    [60, { senderRole: 'RIDER', ...samplePhoto() }],
    [130, call('missed', null)],
    [150, { senderRole: 'RIDER', ...sharedPlace(ride.pickup.lat, ride.pickup.lng) }],
    [205, call('taken', 42)],
    [230, text('DRIVER', 'Tôi thấy bạn rồi.')],
  ];
  // `store` is used instead of `post`, so the old talk raises no events or notifications.
  for (const [afterSec, message] of talk) store(conversation, message, acceptedAtMs + afterSec * 1_000);
  // Comes after the loop, since it can cover only messages that are already stored.
  for (const party of partiesOf(conversation)) markAllRead(party, conversation);
}
