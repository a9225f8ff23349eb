// Invites: the code that an account registered with, and the rewards for inviting others.
import { z } from 'zod';
import { findReferrer } from './base/accounts.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { setting } from './base/state.ts';

/**
 * Tells a signed-in account the referral terms and lets it name its referrer by code. The link is
 * one id on the account, and this code sets it only while it is empty. The percentages are only
 * reported here, not applied to any amount.
 */
const programme = z.strictObject({ enabled: z.boolean() });
const percent = z.number().nonnegative();

const terms = setting(
  'referrals',
  z.strictObject({
    enabled: z.boolean(),
    riderToRider: programme,
    riderToDriver: programme,
    driverToRider: programme,
    driverToDriver: programme,
    referredRiderShortPercent: percent,
    referredRiderLongPercent: percent,
    referredDriverPercent: percent,
  }),
  {
    enabled: true,
    riderToRider: { enabled: true },
    riderToDriver: { enabled: false },
    driverToRider: { enabled: true },
    driverToDriver: { enabled: true },
    referredRiderShortPercent: 2,
    referredRiderLongPercent: 1,
    referredDriverPercent: 1,
  },
);

/** Any text: one that cannot be a code is refused like an unknown code. */
const invite = z.strictObject({ code: z.string().uppercase() });

export const referrals: Resource = {
  routes({ signedIn }) {
    signedIn.get('/me/referral-info', {}, ({ account }) => ({ role: account.role, ...terms }));

    signedIn.post('/me/bind-referral', { body: invite }, ({ account, body }) => {
      const referrer = findReferrer(body.code);
      // An account's own code is answered like an unknown one.
      if (!referrer || referrer === account) refuse(404, 'Mã giới thiệu không đúng.', 'INVALID');
      // Must stand before the next check, which would match as well: repeating the same code gives
      // `ALREADY_BOUND`, a different one `ALREADY_OWNED`.
      if (account.referrerId === referrer.id) refuse(409, 'Mã giới thiệu này đã được gắn.', 'ALREADY_BOUND');
      if (account.referrerId) refuse(409, 'Tài khoản đã có người giới thiệu khác.', 'ALREADY_OWNED');
      // Checked last, so an account that is already bound to this referrer still hears
      // `ALREADY_BOUND` after the code has been switched off.
      if (!referrer.referralCodeActive) refuse(409, 'Mã giới thiệu đã ngừng hoạt động.', 'INACTIVE');
      account.referrerId = referrer.id;
      return { commissionEligible: true };
    });
  },
};
