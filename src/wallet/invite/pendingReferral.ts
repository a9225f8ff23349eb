import { createSerialQueue } from '@/core/clock/serialQueue';
import { isDriverApp } from '@/core/config/appVariant';
import type { UserProfile } from '@/core/session/sessionTypes';
import { storage } from '@/platform/storage';
import { normalizeReferralCodeInput, PENDING_INVITE_KEY } from './inviteCodes';

/** The referral code that was sent with the registration of a phone number. */
export interface ReferralSubmission {
  phone: string;
  /** Normalised; may be empty. */
  code: string;
  /** Epoch ms. */
  sentAt: number;
}

/** The pending referral code as the registration form for one phone number sees it. */
export interface ReferralLink {
  /** Null if there is none, or if it belongs to another phone number. */
  code: string | null;
  /** When its invite link was opened, in epoch ms; 0 if unknown. */
  linkOpenedAt: number;
}

/** Whether the caller still wants the result: same session, same screen, not cancelled. */
type IsCurrent = () => boolean;

const CAPTURED_KEYS = {
  link: 'rider_registration_captured_link_referral',
  clipboard: 'rider_registration_captured_clipboard_referral',
  play: 'rider_registration_captured_play_install_referral',
};

const roleKey = (rest: string) => `${isDriverApp() ? 'driver' : 'rider'}_${rest}`;
const linkOpenedAtKey = () => roleKey('referral_link_opened_at');
/** Holds the owner of the pending code: the phone number that registers, or later its account (`accountAsOwner`). */
const pendingOwnerKey = () => roleKey('pending_referral_phone');
/** Without a phone: the key under which older versions kept their only submission. */
const submissionKey = (phone?: string) =>
  roleKey(`registration_submitted_referral${phone === undefined ? '' : `:${phone}`}`);

let latestLink: ReferralLink | undefined;
const linkListeners = new Set<() => void>();

/** Tasks run one after the other, so nothing changes between their reads and writes. */
const inTurn = createSerialQueue();

/**
 * The code belongs to the account rather than to its number: the number may change, and then belong to somebody else.
 */
export const accountAsOwner = (id: string) => `account:${id}`;

/** Keeps a code until it is bound to an account. With a phone, only the account of that number can get it. */
export function savePendingReferral(code: string, linkOpenedAt?: number, phone?: string): Promise<void> {
  return inTurn(async () => {
    if (phone && (await readSubmission(phone))) await storage.remove(submissionKey(phone));
    await storage.setMany({
      [PENDING_INVITE_KEY]: code,
      [linkOpenedAtKey()]: String(linkOpenedAt ?? ''),
      [pendingOwnerKey()]: phone ?? '',
      ...(linkOpenedAt !== undefined && !isDriverApp() && { [CAPTURED_KEYS.link]: code }),
    });
    announceLink(linkOpenedAt !== undefined && !phone ? { code, linkOpenedAt } : undefined);
  });
}

/** The pending code; null if it belongs to a phone number or an account. */
export function readPendingReferral(): Promise<string | null> {
  return inTurn(async () => {
    const { code, owner } = await readPending();
    return owner ? null : code;
  });
}

export function readRegistrationReferral(phone: string): Promise<ReferralLink> {
  return inTurn(async () => {
    const pending = await readPending();
    return { code: belongsTo(pending, phone) ? pending.code : null, linkOpenedAt: pending.linkOpenedAt };
  });
}

export function readRegistrationReferralSubmission(phone: string): Promise<ReferralSubmission | null> {
  return inTurn(() => readSubmission(phone));
}

/**
 * To be called right before a registration is sent: the code that is sent replaces the pending one. If the same
 * registration is sent again because no answer came, the time of the first one counts, unless the user chose the code
 * (`chosenAt`, epoch ms) after that. Null if the caller has given up.
 */
export function rememberRegistrationReferral(
  phone: string,
  code: string,
  isCurrent: IsCurrent,
  chosenAt = 0,
): Promise<ReferralSubmission | null> {
  return inTurn(async () => {
    const pending = await readPending();
    const earlier = await readSubmission(phone);
    if (!isCurrent()) return null;
    const sent = normalizeReferralCodeInput(code);
    const isSentAgain = earlier?.code === sent && earlier.sentAt >= chosenAt;
    const submission = isSentAgain ? earlier : { phone, code: sent, sentAt: Math.max(Date.now(), chosenAt) };
    await storage.set(submissionKey(phone), JSON.stringify(submission));
    if (pending.code && belongsTo(pending, phone)) {
      if (normalizeReferralCodeInput(pending.code) === sent) await givePendingTo(phone);
      else if (isEndedBy(submission, pending)) await removePending();
    }
    return submission;
  });
}

/** To be called after a refused registration: the user may change the code again. */
export function clearRegistrationReferralSubmission({ phone, sentAt }: ReferralSubmission): Promise<void> {
  return inTurn(async () => {
    const stored = await readSubmission(phone);
    if (stored?.phone === phone && stored.sentAt === sentAt) await storage.remove(submissionKey(phone));
  });
}

/** Forgets the pending code once its owner (a phone number, or `accountAsOwner`) has got it or never will. */
export function clearMatchingReferral(code: string, owner: string | undefined, isCurrent: IsCurrent): Promise<void> {
  return inTurn(async () => {
    if (!isCurrent()) return;
    const pending = await readPending();
    if (pending.code === code && belongsTo(pending, owner) && isCurrent()) await removePending();
  });
}

/**
 * The code to bind to the signed-in account; from now on it belongs to that account. If the registration was sent with
 * another code, the pending one is dropped, unless its link was opened after that.
 */
export function readReferralForBinding(
  { id, phone }: Pick<UserProfile, 'id' | 'phone'>,
  isCurrent: IsCurrent,
): Promise<string | null> {
  return inTurn(async () => {
    const pending = await readPending();
    const submission = phone ? await readSubmission(phone) : null;
    if (!isCurrent()) return null;
    if (submission) await storage.remove(submissionKey(submission.phone));
    const account = accountAsOwner(id);
    if (!pending.code || !(belongsTo(pending, phone) || belongsTo(pending, account))) return null;
    if (submission && isEndedBy(submission, pending)) {
      await removePending();
      return null;
    }
    await givePendingTo(account);
    return pending.code;
  });
}

/**
 * Keeps a code found on the phone for this registration. False if one is pending already, or this one was found before.
 */
export function saveDeferredRegistrationReferral(
  phone: string,
  code: string,
  source: 'play' | 'clipboard',
  isCurrent: IsCurrent,
): Promise<boolean> {
  return inTurn(async () => {
    const pending = await readPending();
    const captured = Object.values(await storage.getMany(Object.values(CAPTURED_KEYS)));
    if (!isCurrent() || pending.code || captured.includes(code)) return false;
    await storage.setMany({
      [PENDING_INVITE_KEY]: code,
      [linkOpenedAtKey()]: '',
      [pendingOwnerKey()]: phone,
      [CAPTURED_KEYS[source]]: code,
    });
    return true;
  });
}

/** The last invite link opened in this run of the app, until its code belongs to a phone number. */
export const latestRegistrationReferralLink = (): ReferralLink | undefined => latestLink;

/** Calls the listener whenever the latest link may have changed. Returns the function that unsubscribes. */
export function subscribeRegistrationReferralLink(listener: () => void): () => void {
  linkListeners.add(listener);
  return () => {
    linkListeners.delete(listener);
  };
}

// The functions below are called only within `inTurn`.

interface PendingReferral extends ReferralLink {
  /** Empty: the code is for the next account that registers or signs in. */
  owner: string;
}

async function readPending(): Promise<PendingReferral> {
  const stored = await storage.getMany([PENDING_INVITE_KEY, pendingOwnerKey(), linkOpenedAtKey()]);
  const openedAt = Number(stored[linkOpenedAtKey()]);
  return {
    code: stored[PENDING_INVITE_KEY] || null,
    owner: stored[pendingOwnerKey()] ?? '',
    linkOpenedAt: Number.isFinite(openedAt) ? openedAt : 0,
  };
}

const belongsTo = (pending: PendingReferral, owner: string | undefined) => !pending.owner || pending.owner === owner;

/** The registration was sent with another code or none, and the link was not opened after that. */
const isEndedBy = ({ code, sentAt }: ReferralSubmission, pending: PendingReferral) =>
  normalizeReferralCodeInput(pending.code ?? '') !== code && pending.linkOpenedAt <= sentAt;

async function givePendingTo(owner: string): Promise<void> {
  await storage.set(pendingOwnerKey(), owner);
  announceLink(undefined);
}

async function removePending(): Promise<void> {
  await storage.removeMany([PENDING_INVITE_KEY, pendingOwnerKey()]);
  announceLink(undefined);
}

function announceLink(link: ReferralLink | undefined): void {
  latestLink = link;
  for (const listener of [...linkListeners]) listener();
}

async function readSubmission(phone: string): Promise<ReferralSubmission | null> {
  await moveOldSubmission();
  return parseSubmission(await storage.get(submissionKey(phone)));
}

async function moveOldSubmission(): Promise<void> {
  const text = await storage.get(submissionKey());
  const old = parseSubmission(text);
  if (!old) return;
  const ownKey = submissionKey(old.phone);
  if ((await storage.get(ownKey)) === null) await storage.set(ownKey, JSON.stringify(old));
  await storage.remove(submissionKey());
}

function parseSubmission(text: string | null): ReferralSubmission | null {
  try {
    const { phone, code, sentAt } = JSON.parse(text ?? 'null') ?? {};
    const isValid = typeof phone === 'string' && typeof code === 'string' && Number.isFinite(sentAt);
    return isValid ? { phone, code, sentAt } : null;
  } catch {
    return null;
  }
}
