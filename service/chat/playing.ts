// Steps of `/__local/rides/{id}/play` that belong to the chat.
import { z } from 'zod';
import { accountById } from '../base/accounts.ts';
import { position } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { storeSeedPicture } from '../base/uploads.ts';
import type { Ride } from '../rides/ride.ts';
import { conversationOfRide, setBlocked, whyNoContact } from './conversation.ts';
import { photo, post, sharedPlace } from './messages.ts';

const as = z.enum(['driver', 'rider']);

/**
 * The schemas are strict, so a step with an extra key is rejected, and 'say' needs at least one
 * character of text. `as` names the party that acts, which playChat turns into an account.
 */
export const chatSteps = [
  z.strictObject({ as, step: z.literal('say'), body: z.string().min(1) }),
  z.strictObject({ as, step: z.literal('sendPhoto') }),
  z.strictObject({ as, step: z.literal('sendLocation'), ...position }),
  z.strictObject({ as, step: z.literal('block'), blocked: z.boolean() }),
] as const;
export type ChatStep = z.infer<(typeof chatSteps)[number]>;

/**
 * The names repeat those of chatSteps by hand, and the compiler does not compare them. A step
 * added above but not here would not be recognised as a chat step.
 */
export const isChatStep = (play: { step: string }): play is ChatStep =>
  ['say', 'sendPhoto', 'sendLocation', 'block'].includes(play.step);

export function playChat(ride: Ride, play: ChatStep) {
  const conversation = conversationOfRide(ride);
  const account = accountById((play.as === 'driver' ? ride.driverId : ride.riderId) ?? '');
  // A ride that has no driver yet leaves no account to act as, so the step ends here with 409.
  if (!account) refuse(409, 'No driver has the ride.');
  // Blocking comes before the contact check, so an obstacle to writing does not keep a party from
  // setting or lifting a block.
  if (play.step === 'block') return setBlocked(account, conversation, play.blocked);

  const obstacle = whyNoContact(account, conversation);
  if (obstacle) refuse(409, obstacle);
  if (play.step === 'say') post(account, conversation, { kind: 'TEXT', body: play.body });
  else if (play.step === 'sendPhoto') post(account, conversation, samplePhoto());
  else post(account, conversation, sharedPlace(play.lat, play.lng));
}

export const samplePhoto = () => photo(storeSeedPicture('chat', 'meeting-point.jpg'));
