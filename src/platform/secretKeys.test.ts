/*
 * Pins the keys that `vaultKey` gives, since a changed key would no longer find what was stored
 * under the former one.
 */
import { expect, test } from '@jest/globals';
import { vaultKey } from './secretKeys';

test.each([
  ['auth_token', 'auth_token'],
  ['zuvo.driver.login.device', 'zuvo.driver.login.device'],
  ['@zuvo:registration-phone-pending:v1', '.40zuvo.3Aregistration-phone-pending.3Av1'],
  ['@zuvo/contact-field/v1/ừ', '.40zuvo.2Fcontact-field.2Fv1.2F.E1.BB.AB'],
] as const)('%s lies under %s', (name, key) => expect(vaultKey(name)).toBe(key));
