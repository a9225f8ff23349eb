import { useState } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { lastingRequest } from '@/core/network/lastingRequest';
import { waitUntilAppActive } from '@/core/popups/popupQueue';
import { useLastingAction } from '@/core/screen/useLastingAction';
import { useAuthStore } from '@/core/session/authStore';
import { riderDisplayNameError } from '@/core/text/riderDisplayName';
import { showAlert } from '@/platform/alert';
import { AccountEditModalLayout } from '@/ui/account/AccountEditModalLayout';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { profileService } from '@/wallet/profileService';
import { profileUpdateFailure, saveProfileUpdate } from '../review/profileUpdate';

interface Props {
  name: string;
  onClose: () => void;
  /** Called with the name that the server has saved. */
  onSaved: (name: string) => void;
}

const LABEL = 'Tên hiển thị';
const FAILURE = 'Chưa cập nhật được tên';

/** Changes the name by which drivers know the rider. */
export function RiderDisplayNameEditor({ name, onClose, onSaved }: Props) {
  const [text, setText] = useState(name);
  const [hasTriedToSave, setTriedToSave] = useState(false);
  const action = useLastingAction<'save', string>({
    failure: FAILURE,
    onDone: onSaved,
    onFailed(error) {
      const { title, message } = profileUpdateFailure(error, FAILURE);
      showAlert(title, message);
    },
  });
  const busy = action.busy !== null;
  const fault = riderDisplayNameError(text);

  const save = () => {
    setTriedToSave(true);
    if (!fault) void action.run('save', () => saveDisplayName(asSaved(text)));
  };

  return (
    <AccountEditModalLayout
      title={LABEL}
      busy={busy}
      disabled={asSaved(text) === asSaved(name)}
      onCancel={onClose}
      onSubmit={save}
    >
      <AccountEditTextField
        label={LABEL}
        showLabel={false}
        value={text}
        onChangeText={setText}
        error={(hasTriedToSave && fault) || undefined}
        editable={!busy}
        maxLength={200}
        autoComplete="name"
        autoCorrect={false}
      />
    </AccountEditModalLayout>
  );
}

const asSaved = (text: string) => text.trim().normalize('NFC');

/** If the answer is lost, the account itself shows whether it has the new name. */
async function saveDisplayName(wanted: string): Promise<string> {
  const isSameSession = captureApiAuthSession();
  const readReceipt = async () => {
    await waitUntilAppActive(); // in the background, the phone may get no answer
    profileService.invalidateProfile(); // a reading that still runs may return the old name
    const account = await profileService.getMe({ skipNetworkNotice: true });
    return account.name === wanted ? account : null;
  };
  const send = () => lastingRequest((signal) => profileService.updateMe({ name: wanted }, signal));
  const { id, role, name } = await saveProfileUpdate(send, readReceipt, isSameSession);
  if (isSameSession()) void useAuthStore.getState().syncProfile({ id, role, name });
  return name ?? wanted;
}
