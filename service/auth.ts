// Sign-in, registration and the first PIN.
import { z } from 'zod';
import { endSession, findAccount, seedAccounts, signIn } from './base/accounts.ts';
import { phone, role, sixDigits, uuid } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';

export const auth: Resource = {
  seed: seedAccounts,

  routes({ anyone, signedIn }) {
    anyone.post(
      '/auth/phone/check',
      { body: z.strictObject({ phone, role, intent: z.literal('login').optional(), deviceId: uuid.optional() }) },
      ({ body }) => {
        const account = findAccount(body.role, body.phone);
        return {
          exists: account !== null,
          hasPassword: Boolean(account?.pin),
          requiresLoginOtp: account?.signsInByCode ?? false,
          socialLoginOnly: false,
          applicationStatus: null,
        };
      },
    );

    anyone.post(
      '/auth/login',
      { body: z.strictObject({ phone, password: sixDigits, role, deviceId: uuid.optional() }) },
      ({ body }) => {
        const account = findAccount(body.role, body.phone);
        if (!account || account.pin !== body.password) refuse(400, 'Sai số điện thoại hoặc mã PIN.');
        if (account.locked) refuse(403, 'Tài khoản đã bị khoá.', 'ACCOUNT_LOCKED');
        return signIn(account, body.deviceId);
      },
    );

    signedIn.post('/auth/logout', { body: z.strictObject({ deviceId: uuid.optional() }).nullish() }, ({ token }) => {
      endSession(token);
      return { ok: true };
    });
  },
};
