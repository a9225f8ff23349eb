// The account record and its private data.
import { profileOf } from './base/accounts.ts';
import type { Resource } from './base/routes.ts';

export const account: Resource = {
  routes({ signedIn }) {
    signedIn.get('/me/', {}, ({ account }) => ({
      ...profileOf(account),
      referralTotal: 0,
      legalAcceptances: account.legalAcceptances,
    }));
  },
};
