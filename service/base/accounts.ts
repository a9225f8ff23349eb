// Accounts and their sessions. An account is a role and a phone number; one number may own both roles.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { LegalDocumentKey } from '@/core/config/legalRevisions';
import { after, now, timeText } from './clock.ts';
import type { Role } from './fields.ts';
import { refuse } from './refusal.ts';
import { endConnections, sendEvent } from './sockets.ts';
import { keep } from './state.ts';

/** A legal document that the account agreed to, at one revision. */
export interface Acceptance {
  document: LegalDocumentKey;
  revision: string;
  acceptedAt: string;
}

export interface Account {
  id: string;
  role: Role;
  phone: string;
  pin: string | null;
  name: string | null;
  email: string | null;
  emailVerified: boolean;
  avatar: string | null;
  referralCode: string;
  referralCodeActive: boolean;
  referrerId: string | null;
  locked: boolean;
  signsInByCode: boolean;
  socialSignInOnly: boolean;
  /** null: this account has no driver's dossier. */
  driverOnboardingPending: boolean | null;
  /** What the driver entered when they registered. The dossier starts with these values. */
  driverApplication: Record<string, unknown> | null;
  acceptances: Acceptance[];
  preferences: Record<string, boolean>;
}

interface Session {
  token: string;
  accountId: string;
  deviceId: string | null;
  ended: 'replaced' | null;
}

const state = keep('accounts', () => ({
  accounts: new Map<string, Account>(),
  sessions: new Map<string, Session>(),
}));

export const allAccounts = () => [...state.accounts.values()];
export const accountById = (id: string) => state.accounts.get(id) ?? null;
export const findAccount = (role: Role, phone: string) =>
  allAccounts().find((account) => account.role === role && account.phone === phone) ?? null;

export function createAccount(role: Role, phone: string, fields: Partial<Omit<Account, 'role' | 'phone'>> = {}) {
  const account: Account = {
    id: randomUUID(),
    role,
    phone,
    pin: null,
    name: null,
    email: null,
    emailVerified: false,
    avatar: null,
    referralCode: newReferralCode(),
    referralCodeActive: true,
    referrerId: null,
    locked: false,
    signsInByCode: false,
    socialSignInOnly: false,
    driverOnboardingPending: null,
    driverApplication: null,
    acceptances: [],
    preferences: {},
    ...fields,
  };
  state.accounts.set(account.id, account);
  return account;
}

/** Records a consent. If the account has given it before, the time of the first one stays. */
export function accept(account: Account, document: LegalDocumentKey, revision: string, acceptedAt = timeText()) {
  const isKnown = account.acceptances.some((known) => known.document === document && known.revision === revision);
  if (!isKnown) account.acceptances.push({ document, revision, acceptedAt });
}

export const isEmailTaken = (role: Role, email: string, except?: Account) =>
  allAccounts().some((account) => account !== except && account.role === role && account.email === email.toLowerCase());

export const findReferrer = (code: string) =>
  allAccounts().find((account) => account.referralCode === code.toUpperCase()) ?? null;

/** The account whose invite code this is; refuses an unknown or inactive one. */
export function referrerOf(code: string, statusOfUnknown = 404): Account {
  const referrer = findReferrer(code);
  if (!referrer) refuse(statusOfUnknown, 'Mã giới thiệu không đúng.', 'REFERRAL_CODE_INVALID');
  if (!referrer.referralCodeActive) refuse(409, 'Mã giới thiệu đã ngừng hoạt động.', 'REFERRAL_CODE_INACTIVE');
  return referrer;
}

/** The account behind an invite code. Unknown codes are answered 400: apps repeat a registration after a 404. */
export const inviterIdOf = (code: string | undefined) => (code ? referrerOf(code, 400).id : null);

export function lockedAccount(): never {
  refuse(403, 'Tài khoản đã bị khoá.', 'ACCOUNT_LOCKED');
}

export function removeAccount(account: Account) {
  for (const session of sessionsOf(account)) endSession(session.token);
  state.accounts.delete(account.id);
}

/** What a client may know of its own account; part of every session answer. */
export function profileOf(account: Account) {
  const { id, role, phone, name, avatar, referralCode, driverOnboardingPending } = account;
  const privacy = account.acceptances.findLast(({ document }) => document.endsWith('_PRIVACY'));
  return {
    id,
    role,
    phone,
    name,
    avatar,
    referralCode,
    requiresInitialPin: account.pin === null,
    ...(driverOnboardingPending === null ? {} : { driverOnboardingPending }),
    privacyPolicyVersion: privacy?.revision,
    privacyPolicyAcceptedAt: privacy?.acceptedAt,
  };
}

/** Starts a session and ends the earlier ones: an account can be signed in on one device only. */
export function signIn(account: Account, deviceId: string | null = null) {
  for (const earlier of sessionsOf(account)) {
    const sameDevice = deviceId !== null && earlier.deviceId === deviceId;
    if (sameDevice) endSession(earlier.token);
    else replaceSession(earlier);
  }
  return startSession(account, deviceId);
}

/** A new token for the device that holds `token`. The old one works on for a while, in case the answer is lost. */
export function renewSession(account: Account, token: string) {
  const deviceId = state.sessions.get(token)?.deviceId ?? null;
  after(10 * 60_000, () => endSession(token));
  return startSession(account, deviceId);
}

export function endSession(token: string) {
  state.sessions.delete(token);
  endConnections(token);
}

/** The account that a token belongs to, or why the token is refused. */
export function admit(token: string): { token: string; account: Account } | { refusal: string } {
  const session = state.sessions.get(token);
  const account = session && state.accounts.get(session.accountId);
  if (!session || !account) return { refusal: 'SESSION_ENDED' };
  if (session.ended === 'replaced') return { refusal: 'SESSION_REPLACED' };
  if (account.locked) return { refusal: 'ACCOUNT_LOCKED' };
  return { token, account };
}

const changeable = new Map<string, { schema: z.ZodType; change: (account: Account, value: never) => void }>();

/** A field that `PATCH /__local/accounts/{role}/{phone}` may set. `change` also sends the events that belong to it. */
export function accountField<T>(name: string, schema: z.ZodType<T>, change: (account: Account, value: T) => void) {
  changeable.set(name, { schema, change });
}

/** Applies all changes, or none if one of them is wrong. Returns what is wrong with it, or null. */
export function changeAccount(account: Account, changes: Record<string, unknown>): string | null {
  for (const [name, value] of Object.entries(changes)) {
    const field = changeable.get(name);
    if (!field) return `Accounts have no field "${name}". Fields: ${[...changeable.keys()].join(', ')}.`;
    const checked = field.schema.safeParse(value);
    if (!checked.success) return `${name}: ${z.prettifyError(checked.error)}`;
  }
  for (const [name, value] of Object.entries(changes)) changeable.get(name)?.change(account, value as never);
  return null;
}

accountField('locked', z.boolean(), (account, locked) => {
  if (locked && !account.locked) sendEvent(account, 'account:locked');
  account.locked = locked;
});
accountField('referralCodeActive', z.boolean(), (account, active) => {
  account.referralCodeActive = active;
});

function startSession(account: Account, deviceId: string | null) {
  const token = randomUUID();
  state.sessions.set(token, { token, accountId: account.id, deviceId, ended: null });
  return { token, profile: profileOf(account) };
}

function replaceSession(session: Session) {
  session.ended = 'replaced';
  endConnections(session.token, 'session:replaced');
}

const sessionsOf = (account: Account) =>
  [...state.sessions.values()].filter((session) => session.accountId === account.id && !session.ended);

function newReferralCode() {
  const letters = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';
  return Array.from({ length: 8 }, () => letters[Math.floor(Math.random() * letters.length)]).join('');
}

export const RIDER_PHONE = '0901234567';
export const BIKE_DRIVER_PHONE = '0907654321';
export const CAR_DRIVER_PHONE = '0907654322';
export const FIRST_PIN = '123456';

/** The accounts to start with; other resources add what belongs to them. */
export function seedAccounts() {
  const acceptedAt = timeText(now() - 90 * 86_400_000);
  const rider = createAccount('rider', RIDER_PHONE, {
    pin: FIRST_PIN,
    name: 'Nguyễn Minh Anh',
    email: 'minhanh@example.com',
    emailVerified: true,
    referralCode: 'MINHANH8',
  });
  accept(rider, 'RIDER_PRIVACY', '8', acceptedAt);
  accept(rider, 'RIDER_TERMS', '8', acceptedAt);

  for (const [phone, name, email, referralCode] of [
    [BIKE_DRIVER_PHONE, 'Trần Văn Hùng', 'vanhung@example.com', 'VANHUNG6'],
    [CAR_DRIVER_PHONE, 'Lê Quốc Bảo', 'quocbao@example.com', 'QUOCBAO7'],
  ]) {
    const driver = createAccount('driver', phone, { pin: FIRST_PIN, name, email, emailVerified: true, referralCode });
    accept(driver, 'DRIVER_PRIVACY', '8', acceptedAt);
    accept(driver, 'DRIVER_PARTNER_AGREEMENT', '7', acceptedAt);
  }
}
