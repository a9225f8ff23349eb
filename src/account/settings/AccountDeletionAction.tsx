import type { UserRole } from '@/core/config/appVariant';
import { AccountDeletionBlockedModal } from './AccountDeletionBlockedModal';
import { AccountLink } from './AccountLink';
import { type DeletionPhase, useAccountDeletion } from './useAccountDeletion';

interface Props {
  role: UserRole;
  presentation: 'link';
}

const TEXTS: Partial<Record<DeletionPhase, string>> = { checking: 'Đang kiểm tra…', deleting: 'Đang xoá…' };

/** The link that deletes the account. Drivers first learn which balances have to be settled. */
export function AccountDeletionAction({ role }: Props) {
  const { busy, phase, blockedBalances, requestDeletion, dismissBlocked } = useAccountDeletion(role);
  return (
    <>
      <AccountLink
        danger
        name="Xoá tài khoản"
        text={TEXTS[phase] ?? 'Xoá tài khoản'}
        disabled={busy}
        onPress={requestDeletion}
      />
      {role === 'driver' && <AccountDeletionBlockedModal balances={blockedBalances} onClose={dismissBlocked} />}
    </>
  );
}
