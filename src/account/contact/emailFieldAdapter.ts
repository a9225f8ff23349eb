/*
 * Supplies the e-mail side of a contact change for one account, with reading, saving, taking over
 * and removing chosen by role. A change runs from requesting a code, through exchanging the code
 * for a proof and saving the address with that proof, to taking the saved address over. The proof
 * is the only state held between calls; a new request drops it.
 */
import { driverEmail, riderEmail } from './accountEmail';
import type { ContactAccount } from './contactAccount';
import { completeContactVerification, normalizeContact, pendingView } from './contactChangeRules';
import type { ContactKindAdapter } from './contactFieldAdapter';
import { contactVerificationService } from './contactVerificationService';
import { emailVerificationService } from './emailVerificationService';
import { mayHaveArrived, sendWhenConnected } from './sendWhenConnected';

const LONGEST_CODE_MS = 300_000;

export function emailFieldAdapter(account: ContactAccount): ContactKindAdapter {
  const { role } = account;
  const { signal } = new AbortController(); // nothing aborts it
  const { read, save, takeOver, remove } = role === 'driver' ? driverEmail(account) : riderEmail();
  let proof: string | null = null; // kept after a lost answer, so that the address can be saved with it again

  return {
    readCurrent: read,

    async request(email) {
      proof = null;
      const code = await sendWhenConnected((sending) => emailVerificationService.request(email, sending));
      // Both times come from the server, so a wrong clock on the phone does not matter: 12:00:00
      // to 12:05:00 gives 300000 and passes, one second more fails. An unreadable time gives NaN,
      // which the negated test also rejects.
      const validMs = Date.parse(code.expiresAt) - Date.parse(code.serverTime);
      if (!code.challenge || !(validMs > 0 && validMs <= LONGEST_CODE_MS)) {
        throw new Error('Chưa nhận được mã xác minh Gmail.');
      }
      const open = await contactVerificationService.get(role, 'email', signal);
      if (open?.email !== email || open.status !== 'PENDING') throw new Error('Chưa xác nhận được yêu cầu xác minh.');
      // `code` is spread last, so its challenge and times win over those of the open verification.
      return pendingView({ ...open, ...code });
    },

    async verify({ challenge }, code, email) {
      if (!challenge) throw new Error('Chưa nhận được mã xác minh Gmail.');
      try {
        // A kept proof skips this call, so a repeated attempt goes straight to saving.
        proof ??= await sendWhenConnected((sending) =>
          emailVerificationService.verify(email, challenge, code, sending),
        );
        if (account.isCurrent()) await save(email, proof);
      } catch (error) {
        // After a definite failure the next attempt must earn a new proof; only an unclear outcome
        // keeps the old one.
        if (!mayHaveArrived(error)) proof = null;
        throw error;
      }
    },

    recover: async (_pending, email) => email !== '' && normalizeContact('email', (await read()).current) === email,

    completed: () =>
      completeContactVerification({
        current: account.isCurrent,
        sync: async () => {
          // Must succeed before the proof is dropped; if it throws, the proof stays.
          await takeOver();
          proof = null;
        },
      }),

    ...(remove && {
      async clear(rejected) {
        if (rejected) await contactVerificationService.acknowledge(role, 'email', rejected.requestId, signal);
        if (account.isCurrent()) await remove();
      },
    }),
  };
}
