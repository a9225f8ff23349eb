/*
 * Supplies the phone side of a contact change, where an accepted code also replaces the session.
 * Verifying, or recovering after a lost answer, checks the server's result and holds it in
 * `applied`. Completion then takes over the new session from it or, when nothing is held, keeps
 * the present session and only refreshes the profile.
 */
import { answerStatus } from '@/core/api/apiErrors';
import { isRecord } from '@/core/api/readFields';
import { hooks } from '@/core/hooks';
import { useAuthStore } from '@/core/session/authStore';
import { forgetPhoneMove, setRememberedPhone } from '@/core/session/rememberedPhones';
import { driverService } from '@/rides/service/driverService';
import { profileService } from '@/wallet/profileService';
import type { ContactAccount } from './contactAccount';
import {
  assertAppliedContactPhone,
  completeContactVerification,
  normalizeContact,
  pendingView,
} from './contactChangeRules';
import type { ContactKindAdapter } from './contactFieldAdapter';
import { type PhoneChangeResult, phoneChangeServiceOf } from './phoneChangeService';
import { sendPhoneCode } from './sendPhoneCode';
import { sendWhenConnected } from './sendWhenConnected';

export function phoneFieldAdapter(account: ContactAccount): ContactKindAdapter {
  const { id, role } = account;
  const service = phoneChangeServiceOf(role);
  const { signal } = new AbortController(); // nothing aborts it
  let applied: PhoneChangeResult | null = null;

  const take = (result: PhoneChangeResult, requestId: string, phone: string) => {
    // Runs before anything is stored: if it throws, neither the expected token nor `applied`
    // changes.
    assertAppliedContactPhone(result, account, { requestId, phone });
    account.expectToken(result.session.token);
    applied = result;
  };

  const readAccount = () =>
    role === 'driver'
      ? driverService.getMe({ silent: true })
      : profileService.getMe({ force: true, skipNetworkNotice: true });
  const readCurrent = async () => ({ current: (await readAccount()).phone ?? '' });

  /** For a changed number whose result the server does not return any more: the present session goes on. */
  const takeOverNumber = async () => {
    const { phone } = await readAccount();
    await useAuthStore.getState().syncProfile({ id, role, phone: phone ?? '' });
    void forgetPhoneMove(role);
    const dossier = role === 'driver' ? await hooks.driverDossier.read(signal) : null;
    if (dossier) await hooks.driverDossier.store(id, account.token(), dossier, account.isCurrent);
  };

  const takeOverSession = async ({ session, onboarding }: PhoneChangeResult) => {
    rememberForSignIn(account, session.profile.phone);
    const { refreshDriverSession, refreshRiderSession } = useAuthStore.getState();
    // `account.token()` is read here while it still names the old session; the account follows the
    // new token only once the refresh has succeeded. If the refresh throws, the note of the phone
    // move is kept as well.
    await (role === 'driver' ? refreshDriverSession : refreshRiderSession)(session, account.token(), signal);
    account.followToken(session.token);
    void forgetPhoneMove(role);
    if (role === 'driver' && isRecord(onboarding)) {
      // Stored under the new session's token, unlike in `takeOverNumber`, where the session has
      // not changed.
      await hooks.driverDossier.store(id, session.token, onboarding, account.isCurrent);
    }
  };

  return {
    readCurrent,

    async request(phone, proofUrl) {
      // Otherwise completing this change could take over the session of an earlier one.
      applied = null;
      return pendingView(await sendWhenConnected((sending) => service.request(phone, sending, proofUrl)));
    },

    async verify({ requestId }, code, phone) {
      const change = { requestId, phone };
      take(await sendWhenConnected((sending) => sendPhoneCode(role, change, code, sending)), requestId, phone);
    },

    async recover(pending, phone) {
      if (pending) {
        try {
          take(await service.result(pending.requestId, signal), pending.requestId, phone);
          return true;
        } catch (error) {
          // Only 404 and 409 lead on to comparing numbers. A 500, or an error without a status
          // (counted as 0), is thrown again, because it does not tell whether the code was
          // accepted.
          const isNotApplied = [404, 409].includes(answerStatus(error) ?? 0);
          if (!isNotApplied) throw error;
        }
      }
      const { current } = await readCurrent();
      // A match here fills no `applied`, so completion goes through `takeOverNumber` unless a
      // result was already held. An empty `phone` never matches.
      return phone !== '' && normalizeContact('phone', current) === phone;
    },

    completed: () =>
      completeContactVerification({
        current: account.isCurrent,
        sync: async () => {
          await (applied ? takeOverSession(applied) : takeOverNumber());
          // Cleared last, so that a failed takeover can be repeated with the same session.
          applied = null;
        },
      }),
  };
}

/**
 * Called before the new session is stored. If the app is closed in between, the next sign-in already offers the new
 * number.
 */
function rememberForSignIn({ role }: ContactAccount, phone: string): void {
  // Not awaited and its failure is ignored, so a storage error cannot stop the session change.
  setRememberedPhone(role, phone).catch(() => {});
}
