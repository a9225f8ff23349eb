// Inbox, push token and preferences.
import { z } from 'zod';
import type { Resource } from './base/routes.ts';

const preferenceValues = z.partialRecord(z.enum(['soundEnabled', 'chatNotifyEnabled', 'vibrateOnOffer']), z.boolean());

export const notifications: Resource = {
  routes({ signedIn }) {
    signedIn.get(
      '/notifications/',
      { query: z.strictObject({ take: z.coerce.number().int().positive(), cursor: z.string().optional() }) },
      () => ({ items: [], nextCursor: null }),
    );
    signedIn.get('/notifications/unread-count', {}, () => ({ count: 0 }));
    signedIn.get('/notifications/activity-unread-count', {}, () => ({ count: 0 }));

    signedIn.put(
      '/notifications/push-token',
      {
        body: z.strictObject({
          token: z.string().min(1),
          platform: z.literal('android'),
          rideQualityVersion: z.literal(1),
        }),
      },
      () => ({ ok: true }),
    );
    signedIn.delete('/notifications/push-token', { body: z.strictObject({ token: z.string().min(1) }) }, () => ({
      ok: true,
    }));

    signedIn.get('/me/preferences', {}, ({ account }) => ({ preferences: account.preferences }));
    signedIn.patch(
      '/me/preferences',
      { body: z.strictObject({ preferences: preferenceValues, onlyIfUnset: z.boolean() }) },
      ({ account, body }) => {
        account.preferences = body.onlyIfUnset
          ? { ...body.preferences, ...account.preferences }
          : { ...account.preferences, ...body.preferences };
        return { preferences: account.preferences };
      },
    );
  },
};
