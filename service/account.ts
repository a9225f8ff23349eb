// The account record: name, pictures, first phone number of a rider, deletion.
import { z } from 'zod';
import {
  type Account,
  accountById,
  accountField,
  allAccounts,
  findAccount,
  profileOf,
  removeAccount,
} from './base/accounts.ts';
import { displayName, phone } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { sendPicture, storeSeedPicture } from './base/uploads.ts';
import { approvedValue, contactChanged, valueInUse } from './dossier/dossier.ts';
import { driverOf } from './drivers.ts';
import { saveProvenEmail } from './emailVerification.ts';
import { legalAcceptances } from './legal.ts';
import { accountChanged, approvedRiderValue } from './riderReview.ts';
import { driverWalletOf, rewardWalletOf } from './wallets.ts';

const change = z.union([
  z.strictObject({ name: displayName }),
  z.strictObject({ email: z.string(), emailVerificationProof: z.string() }),
  z.strictObject({ email: z.null() }),
]);

const obstacles: ((account: Account) => string | null)[] = [];

/** `whyNot` returns why the account cannot be deleted now (an open ride, money left), or null. */
export function addDeletionCheck(whyNot: (account: Account) => string | null) {
  obstacles.push(whyNot);
}

addDeletionCheck(({ id, role }) => {
  const { totalBalance, heldBalance } = rewardWalletOf(id);
  const isSettled =
    role === 'rider' || [driverWalletOf(id).balance, totalBalance, heldBalance].every((vnd) => vnd === 0);
  return isSettled ? null : 'Ví của bạn còn khoản chưa thanh toán.';
});

export const account: Resource = {
  seed() {
    for (const account of allAccounts()) account.avatar = storeSeedPicture('avatars', `portrait-${account.role}.png`);
  },

  routes({ signedIn, rider }) {
    signedIn.get('/me/', {}, ({ account }) => accountRecord(account));

    signedIn.patch('/me/', { body: change }, ({ account, body }) => {
      if ('name' in body) account.name = body.name;
      else if (body.email !== null) saveProvenEmail(account, body.email, body.emailVerificationProof);
      else Object.assign(account, { email: null, emailVerified: false });
      recordChanged(account);
      return accountRecord(account);
    });

    signedIn.get('/me/private-profile', {}, ({ account }) => {
      const profile = privateProfileOf(account);
      const isEmpty = Object.values(profile).every((value) => value === null || value === false);
      return isEmpty ? refuse(404, 'Chưa có thông tin cá nhân.', 'KYC_PROFILE_NOT_FOUND') : profile;
    });

    rider.patch('/me/rider-phone', { body: z.strictObject({ phone }) }, ({ account, body }) => {
      if (account.phone) refuse(409, 'Tài khoản đã có số điện thoại.');
      if (findAccount('rider', body.phone)) refuse(409, 'Số điện thoại này đã có tài khoản.');
      account.phone = body.phone;
      accountChanged(account);
      return accountRecord(account);
    });

    signedIn.delete('/me/account', {}, ({ account }) => {
      const obstacle = obstacles.map((whyNot) => whyNot(account)).find((reason) => reason !== null);
      if (obstacle) refuse(409, obstacle);
      removeAccount(account);
      return { ok: true };
    });

    const version = { query: z.strictObject({ v: z.string().optional() }) }; // a new `v` bypasses caches
    signedIn.get('/me/avatar', version, ({ account, reply }) => sendPicture(reply, account.avatar));
    signedIn.get('/me/peer-avatar/:kind/:id', version, ({ params, reply }) => {
      const peer = accountById(params.id);
      return sendPicture(reply, peer?.role === params.kind ? peer.avatar : null);
    });
  },
};

function recordChanged(account: Account) {
  accountChanged(account);
  contactChanged(account);
}

// The empty text stands for no number: riders who signed in through another service have none until they book.
accountField('phone', phone.or(z.literal('')), (account, newPhone) => {
  account.phone = newPhone;
  recordChanged(account);
});
accountField('name', z.string().nullable(), (account, name) => {
  account.name = name;
  recordChanged(account);
});

const accountRecord = (account: Account) => ({
  ...profileOf(account),
  referralTotal: rewardWalletOf(account.id).totalBalance,
  legalAcceptances: legalAcceptances(account),
});

/** What only the user and the operator may see. Bank account and emergency contact are the approved ones. */
function privateProfileOf(account: Account) {
  const approved = (key: 'bankName' | 'bankAccount' | 'bankAccountHolder' | 'bankQr') =>
    account.role === 'rider' ? approvedRiderValue(account, key) : (driverOf(account).bank?.[key] ?? null);
  const emergency = account.role === 'rider' ? approvedRiderValue(account, 'emergencyContact') : contactOf(account);
  return {
    legalName: valueInUse(account, 'fullName'),
    email: account.email,
    emailUnverified: account.email !== null && !account.emailVerified,
    dateOfBirth: valueInUse(account, 'dateOfBirth'),
    gender: valueInUse(account, 'gender'),
    bankName: approved('bankName'),
    bankAccount: approved('bankAccount'),
    bankAccountHolder: approved('bankAccountHolder'),
    bankQr: approved('bankQr'),
    ...(typeof emergency === 'object' ? emergency : {}),
  };
}

const contactOf = (driver: Account) => ({
  emergencyName: approvedValue(driver, 'emergencyName'),
  emergencyPhone: approvedValue(driver, 'emergencyPhone'),
});
