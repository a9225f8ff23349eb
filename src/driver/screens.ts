// Only the navigators load this file, when one of these screens is opened.
export { DriverAccountRedirect } from './account/DriverAccountRedirect';
export { DriverAccountSectionScreen } from './account/DriverAccountSectionScreen';
export { DriverGeneralSettingsScreen } from './account/DriverGeneralSettingsScreen';
export { CustomersScreen } from './customers/CustomersScreen';
export { DriverOpenBoardScreen } from './customers/DriverOpenBoardScreen';
export { DriverDestinationScreen } from './panels/DriverDestinationScreen';
export { DriverFunctionsScreen } from './panels/DriverFunctionsScreen';
