// Steps of `/__local/rides/{id}/play` that belong to calls.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { accountById } from '../base/accounts.ts';
import { refuse } from '../base/refusal.ts';
import { sideOf } from '../chat/conversation.ts';
import type { Ride } from '../rides/ride.ts';
import { acceptCall, endCall, runningCallOf, startCall } from './call.ts';

export const callStep = z.strictObject({
  as: z.enum(['driver', 'rider']),
  step: z.enum(['call', 'answerCall', 'endCall']),
});
export type CallStep = z.infer<typeof callStep>;

/**
 * Decides on the step alone: 'endCall' narrows the play to CallStep, 'accept' does not, and `as`
 * is not looked at.
 */
export const isCallStep = (play: { step: string }): play is CallStep =>
  callStep.shape.step.safeParse(play.step).success;

export function playCall(ride: Ride, { as, step }: CallStep) {
  const account = accountById((as === 'driver' ? ride.driverId : ride.riderId) ?? '');
  if (!account) refuse(409, 'No driver has the ride.');
  if (step === 'call') {
    // `startCall` comes first because the side is recorded on the call that it returns. The return
    // below keeps this step away from the lookup of a running call.
    startCall(account, ride, randomUUID()).played.add(sideOf(account));
    return;
  }
  const call = runningCallOf(account.id) ?? refuse(409, 'There is no call.');
  // The side is in `played` before `acceptCall` or `endCall` receives the call.
  call.played.add(sideOf(account));
  if (step === 'answerCall') acceptCall(account, call);
  else endCall(account, call, false);
}
