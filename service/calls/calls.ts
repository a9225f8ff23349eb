// Voice calls: starting, accepting and ending them, and access to the room where the two talk.
import { z } from 'zod';
import { uuid } from '../base/fields.ts';
import type { Resource } from '../base/routes.ts';
import { setting } from '../base/state.ts';
import { rideOf } from '../rides/ride.ts';
import { acceptCall, callOf, callView, endCall, joinCall, runningCallOf, startCall } from './call.ts';
import { admissionTo, mediaServer } from './mediaServer.ts';

/**
 * Settings can change while the service runs, so the routes read `config` at each request; values
 * copied out at the start would go stale.
 */
const config = setting('callsConfig', z.strictObject({ enabled: z.boolean(), mediaServer: mediaServer.nullable() }), {
  enabled: true,
  mediaServer: null,
});

export const calls: Resource = {
  routes({ signedIn }) {
    // The switch is only reported to the apps. The routes below do not consult it.
    signedIn.get('/calls/config', {}, () => ({ enabled: config.enabled }));

    signedIn.get('/calls/active', {}, ({ account }) => {
      const call = runningCallOf(account.id);
      return { call: call && callView(call) };
    });

    // The client chooses the call's id, so a request repeated after a lost answer finds the first
    // call and does not ring again.
    signedIn.post('/calls/', { body: z.strictObject({ rideId: uuid, id: uuid }) }, ({ account, body }) =>
      callView(startCall(account, rideOf(account, body.rideId), body.id)),
    );

    signedIn.get('/calls/:id', {}, ({ account, params }) => callView(callOf(account, params.id)));

    signedIn.post('/calls/:id/accept', { body: z.strictObject({}) }, ({ account, params }) => {
      const call = callOf(account, params.id);
      acceptCall(account, call);
      return callView(call);
    });

    signedIn.post('/calls/:id/join', { body: z.strictObject({}) }, ({ account, params }) => {
      // `callOf` comes first in the routes with an id: an account without a part in the call gets
      // 404 and learns nothing of its status.
      const call = callOf(account, params.id);
      joinCall(account, call);
      // `joinCall` throws while the call rings or once it is over, so no token is made then.
      return { call: callView(call), ...admissionTo(call.id, account, config.mediaServer) };
    });

    signedIn.post('/calls/:id/end', { body: z.strictObject({ failed: z.boolean() }) }, ({ account, params, body }) => {
      endCall(account, callOf(account, params.id), body.failed);
      return { ok: true };
    });
  },
};
