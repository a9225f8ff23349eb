/** Every screen of this feature; only navigators load this file. */

export { RiderContactEditScreen } from './contactChange/RiderContactEditScreen';
export { ProfileScreen } from './profile/ProfileScreen';
export { RiderPersonalInfoScreen } from './profile/RiderPersonalInfoScreen';
export { AccountLegalDocumentsScreen } from './settings/AccountLegalDocumentsScreen';
export { RiderGeneralSettingsScreen } from './settings/RiderGeneralSettingsScreen';
export { RiderSettingsScreen } from './settings/RiderSettingsScreen';
