/*
 * Chooses what a driver's account route shows from its section parameter: settings, services, or a
 * general page for everything else. The general page fills AccountMatters with the rows of
 * OtherPages and places the account management actions beneath them.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useState } from 'react';
import { ContactFieldEditor } from '@/account/contact/ContactFieldEditor';
import { AccountManagementActions } from '@/account/settings/AccountManagementActions';
import type { DriverRoutes } from '@/core/screen/routes';
import { DriverSettingsScreen } from '@/driver/account/DriverSettingsScreen';
import { DriverServicesScreen } from '@/driver/panels/DriverServicesScreen';
import { AccountNavigationRow } from '@/ui/account/AccountNavigationRow';
import { AccountMatters } from './AccountMatters';

/** The sections of the driver's account. Their personal information has no page of its own yet. */
export function DriverAccountPage({ route }: NativeStackScreenProps<DriverRoutes, 'DriverAccountSection'>) {
  // Params may be absent. The section is then undefined, both checks fail, and the general page is
  // shown, as it is for a section with no branch here.
  const section = route.params?.section;
  // These early returns are allowed because no hook runs in this component. A hook added below
  // them would be skipped for some sections and break React's hook order, which is why OtherPages
  // keeps its own hooks.
  if (section === 'settings') return <DriverSettingsScreen />;
  if (section === 'services') return <DriverServicesScreen />;
  return (
    <AccountMatters rows={<OtherPages />}>
      <AccountManagementActions role="driver" profileDesign />
    </AccountMatters>
  );
}

/** What no menu leads to yet. */
function OtherPages() {
  const navigation = useNavigation();
  // The editor is mounted only while this is true. Going back unmounts it, so the next opening
  // starts with fresh component state.
  const [changesPhone, setChangesPhone] = useState(false);
  return (
    <>
      <AccountNavigationRow icon="call-outline" title="Số điện thoại" onPress={() => setChangesPhone(true)} />
      {changesPhone && (
        <ContactFieldEditor role="driver" kind="phone" presentation="modal" onBack={() => setChangesPhone(false)} />
      )}
      <AccountNavigationRow
        last
        icon="chatbubbles-outline"
        title="Tin nhắn"
        onPress={() => navigation.navigate('ChatList')}
      />
    </>
  );
}
