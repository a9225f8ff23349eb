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

/** Saves the first phone number of a rider. `onSaved` is called once the account has it. */
export function useFirstPhone(onSaved: () => void) {
  // A look at another app aborts a save, which may have reached the server all the same. So the account is read again
  // on the return.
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
        if (answerStatus(error) === 409) await account.readAgain(); // the account may have a number by now
      }
    });

  return {
    /**
     * The number that the account has already, if it is another one than the user has entered. Another phone may have
     * saved it.
     */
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

/** The booking reads the number from the session. */
function rememberPhone({ id, role, phone }: AccountProfile) {
  void useAuthStore.getState().syncProfile({ id, role, phone });
}

const readAccount = () => profileService.getMe({ force: true, skipNetworkNotice: true });

/**
 * If the answer to a first save was lost, the second one is refused with 409. Then the account shows whether it has the
 * number.
 */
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
