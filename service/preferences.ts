// What an account has chosen for its notifications, and which sounds the operator allows.
import { z } from 'zod';
import type { Resource } from './base/routes.ts';
import { setting } from './base/state.ts';

/**
 * Lets a signed-in account read and change up to three notification switches, which live on the
 * account itself, and read the operator's sound settings.
 */
const choices = z.partialRecord(z.enum(['soundEnabled', 'chatNotifyEnabled', 'vibrateOnOffer']), z.boolean());

const soundConfig = setting(
  'soundConfig',
  z.strictObject({ riderNotificationSoundEnabled: z.boolean(), driverNotificationSoundEnabled: z.boolean() }),
  { riderNotificationSoundEnabled: true, driverNotificationSoundEnabled: true },
);

export const preferences: Resource = {
  routes({ signedIn }) {
    signedIn.get('/platform/sound-config', {}, () => soundConfig);

    signedIn.get('/me/preferences', {}, ({ account }) => ({ preferences: account.preferences }));
    signedIn.patch(
      '/me/preferences',
      { body: z.strictObject({ preferences: choices, onlyIfUnset: z.boolean() }) },
      ({ account, body }) => {
        // In a spread the later object wins. With `soundEnabled: false` stored and `true` sent,
        // `onlyIfUnset` keeps `false`, while a plain patch stores `true`. Stored choices that the
        // body does not name survive either way.
        account.preferences = body.onlyIfUnset
          ? { ...body.preferences, ...account.preferences }
          : { ...account.preferences, ...body.preferences };
        return { preferences: account.preferences };
      },
    );
  },
};
