import { StyleSheet, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import { SPACING } from '@/ui/theme/tokens';
import { AccountDeletionAction } from './AccountDeletionAction';
import { AccountSignOutAction } from './AccountSignOutAction';

interface Props {
  role: UserRole;
  /** For a page that is also the place to sign out. */
  profileDesign?: boolean;
}

/** The ways out of the account, at the foot of its details. */
export function AccountManagementActions({ role, profileDesign = false }: Props) {
  return (
    <View style={styles.row}>
      <AccountDeletionAction role={role} presentation="link" />
      {profileDesign && <AccountSignOutAction role={role} presentation="link" />}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', columnGap: SPACING.lg },
});
