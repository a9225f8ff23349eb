import type { UserRole } from '@/core/config/appVariant';
import { AccountLink } from './AccountLink';
import { useAccountSignOut } from './useAccountSignOut';

interface Props {
  role: UserRole;
  presentation: 'link';
}

/** Signs out, after a question. */
export function AccountSignOutAction({ role }: Props) {
  const { busy, signingOut, confirmSignOut } = useAccountSignOut(role);
  return (
    <AccountLink
      name="Đăng xuất"
      text={signingOut ? 'Đang đăng xuất…' : 'Đăng xuất'}
      disabled={busy}
      onPress={confirmSignOut}
    />
  );
}
