import { account } from './account.ts';
import { auth } from './auth.ts';
import type { Resource } from './base/routes.ts';
import { drivers } from './drivers.ts';
import { emailVerification } from './emailVerification.ts';
import { notifications } from './notifications.ts';
import { phoneChange } from './phoneChange.ts';
import { platform } from './platform.ts';
import { publicPages } from './publicPages.ts';
import { registration } from './registration.ts';
import { riderReview } from './riderReview.ts';
import { socialSignIn } from './socialSignIn.ts';
import { uploads } from './uploads.ts';

/**
 * Every resource of the service, in the order in which they fill the state to start with.
 *
 * A new one is a file that exports a `Resource`: `routes` declares its calls (`rider.get(path, {query}, handler)`),
 * `seed` fills its state. What it keeps lies in `keep(name, () => ({…}))`, an answer that tests may change in
 * `setting(…)`, a field of an account that they may change in `accountField(…)`; controls are routes of `local`.
 */
export const resources: Resource[] = [
  auth, // makes the accounts to start with
  registration,
  socialSignIn,
  account,
  riderReview,
  phoneChange,
  emailVerification,
  uploads,
  notifications,
  drivers,
  platform,
  publicPages,
];
