import { useEffect, useEffectEvent, useState } from 'react';
import { answerStatus } from '@/core/api/apiErrors';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { useServerRecord } from '@/core/screen/useServerRecord';
import type { Visit } from '@/core/screen/visit';
import { useAuthStore } from '@/core/session/authStore';
import { editedNationalInput, vietnamPhoneFromNational } from '@/core/text/vietnamPhone';
import { type AccountProfile, profileService } from '@/wallet/profileService';
import { profileUpdateFailure, saveProfileUpdate } from '../review/profileUpdate';

/** Saves the first number of a rider. `onSaved`: the account has it, and the app knows. */
export function useFirstPhone(onSaved: () => void) {
  // Also read on the return to the app: a look at another app ends a save, which may have reached the server all the same.
  const account = useServerRecord({
    subject: 'first phone',
    read: readAccount,
    failure: { title: 'Chưa tải được thông tin', text: 'Chưa tải được thông tin. Vui lòng thử lại.' },
  });
  const action = useScreenAction('first phone', { networkAware: true });
  const [national, setNational] = useState('');
  const phone = vietnamPhoneFromNational(national);

  const takeOver = useEffectEvent((found: AccountProfile) => {
    rememberPhone(found);
    if (found.phone === phone) onSaved();
  });
  useEffect(() => {
    if (account.value?.phone) takeOver(account.value);
  }, [account.value]);

  const save = () =>
    void action.run(async (visit) => {
      if (!phone) return;
      try {
        const saved = await savePhone(phone, visit);
        if (!visit.isCurrent()) return;
        rememberPhone(saved);
        visit.leave(onSaved);
      } catch (error) {
        if (!visit.isCurrent()) return;
        const { title, message } = profileUpdateFailure(error, 'Chưa lưu được thông tin');
        await showQueuedAlert(title, message, { isCurrent: visit.isCurrent });
        if (answerStatus(error) === 409) await account.readAgain(); // it may have a number by now
      }
    });

  return {
    /** The number that the account has already. Another phone may have saved it. */
    knownPhone: account.value?.phone === phone ? null : account.value?.phone,
    step: account.value ? 'number' : account.loading ? 'loading' : 'failed',
    refresh: account.refresh,
    national,
    isComplete: phone !== null,
    saving: action.busy,
    save,
    type(text: string) {
      if (!action.isBusy()) setNational((before) => editedNationalInput(before, text));
    },
  } as const;
}

/** A booking asks the session for it. */
function rememberPhone({ id, role, phone }: AccountProfile) {
  void useAuthStore.getState().syncProfile({ id, role, phone });
}

const readAccount = () => profileService.getMe({ force: true, skipNetworkNotice: true });

/** A second save is refused when the first one has reached the server: then the account shows it. */
async function savePhone(phone: string, { signal, isCurrent }: Visit): Promise<AccountProfile> {
  const readReceipt = async () => {
    const account = await readAccount();
    return account.phone === phone ? account : null;
  };
  try {
    return await saveProfileUpdate(() => profileService.completeRiderPhone(phone, signal), readReceipt, isCurrent);
  } catch (error) {
    const saved = answerStatus(error) === 409 && isCurrent() ? await readReceipt().catch(() => null) : null;
    if (!saved) throw error;
    return saved;
  }
}
