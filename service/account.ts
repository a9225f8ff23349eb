// The account record and its private data.
import { z } from 'zod';
import { type Account, profileOf } from './base/accounts.ts';
import type { Resource } from './base/routes.ts';

const name = z.string().trim().min(1).max(80);

export const account: Resource = {
  routes({ signedIn }) {
    signedIn.get('/me/', {}, ({ account }) => accountRecord(account));

    signedIn.patch('/me/', { body: z.strictObject({ name }) }, ({ account, body }) => {
      account.name = body.name;
      return accountRecord(account);
    });
  },
};

const accountRecord = (account: Account) => ({
  ...profileOf(account),
  referralTotal: 0,
  legalAcceptances: [],
});
