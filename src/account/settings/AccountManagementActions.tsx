import { StyleSheet, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import { SPACING } from '@/ui/theme/tokens';
import { AccountDeletionAction } from './AccountDeletionAction';
import { AccountSignOutAction } from './AccountSignOutAction';

interface Props {
  role: UserRole;
  /** Also offers to sign out. */
  profileDesign?: boolean;
}

/** The links to delete the account and to sign out, at the foot of its details. */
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
