import { account } from './account.ts';
import { applications } from './applications.ts';
import { auth } from './auth.ts';
import type { Resource } from './base/routes.ts';
import { calls } from './calls/calls.ts';
import { chat } from './chat/chat.ts';
import { contactBlocks } from './chat/contactBlocks.ts';
import { firstConversations } from './chat/firstConversations.ts';
import { customersBoard } from './customersBoard.ts';
import { deliveryBooking } from './deliveries/booking.ts';
import { codBudget } from './deliveries/codBudget.ts';
import { codEvidence } from './deliveries/codEvidence.ts';
import { codIntents } from './deliveries/codIntents.ts';
import { codReports } from './deliveries/codReports.ts';
import { deliveryCommands } from './deliveries/commands.ts';
import { firstDelivery } from './deliveries/firstDelivery.ts';
import { deliveryPlaying } from './deliveries/playing.ts';
import { deliveryReading } from './deliveries/reading.ts';
import { deliveryTaking } from './deliveries/taking.ts';
import { driverDossiers } from './dossier/driverDossiers.ts';
import { driverAvailability } from './driverAvailability.ts';
import { driverSettings } from './driverSettings.ts';
import { drivers } from './drivers.ts';
import { emailVerification } from './emailVerification.ts';
import { firstNotices } from './firstNotices.ts';
import { mapProvider } from './mapProvider.ts';
import { news } from './news.ts';
import { notifications } from './notifications.ts';
import { phoneChange } from './phoneChange.ts';
import { platform } from './platform.ts';
import { preferences } from './preferences.ts';
import { publicPages } from './publicPages.ts';
import { referrals } from './referrals.ts';
import { registration } from './registration.ts';
import { riderReview } from './riderReview.ts';
import { autoAccept } from './rides/autoAccept.ts';
import { rideAutopilot } from './rides/autopilot.ts';
import { rideBooking } from './rides/booking.ts';
import { rideCancelling } from './rides/cancelling.ts';
import { rideChanges } from './rides/changes.ts';
import { rideContract } from './rides/contract.ts';
import { drivenPhone } from './rides/drivenPhone.ts';
import { rideDriving } from './rides/driving.ts';
import { driverEarnings } from './rides/earnings.ts';
import { rideEstimates } from './rides/estimates.ts';
import { rideFees } from './rides/fees.ts';
import { pastRides } from './rides/pastRides.ts';
import { ridePlaying } from './rides/playing.ts';
import { ridePositions } from './rides/positions.ts';
import { rideReading } from './rides/reading.ts';
import { rideSettling } from './rides/settling.ts';
import { simulatedRiders } from './rides/simulatedRiders.ts';
import { socialSignIn } from './socialSignIn.ts';
import { support } from './support.ts';
import { topups } from './topups.ts';
import { uploads } from './uploads.ts';
import { vehicles } from './vehicles.ts';
import { vouchers } from './vouchers.ts';
import { wallets } from './wallets.ts';
import { withdrawals } from './withdrawals.ts';

/**
 * Every resource of the service, in the order in which their `seed` runs.
 *
 * A new one is a file that exports a `Resource`: `routes` declares its calls (`rider.get(path, {query}, handler)`),
 * `seed` fills its state. Its state stands in `keep(name, () => ({…}))`, an answer that tests may change in
 * `setting(…)`, a field of an account that they may change in `accountField(…)`; controls are routes of `local`.
 */
export const resources: Resource[] = [
  auth, // makes the accounts to start with
  registration,
  applications,
  socialSignIn,
  account,
  riderReview,
  phoneChange,
  emailVerification,
  uploads,
  notifications,
  preferences,
  news,
  wallets,
  topups,
  withdrawals,
  referrals,
  vouchers,
  drivers,
  driverDossiers,
  driverAvailability,
  driverSettings,
  vehicles,
  rideEstimates,
  rideBooking,
  rideReading,
  rideCancelling,
  rideDriving,
  rideFees,
  rideChanges,
  rideSettling,
  driverEarnings,
  rideContract,
  ridePlaying,
  rideAutopilot,
  drivenPhone,
  autoAccept,
  simulatedRiders,
  pastRides,
  deliveryBooking,
  deliveryReading,
  deliveryTaking,
  deliveryCommands,
  codIntents,
  codEvidence,
  codReports,
  codBudget,
  deliveryPlaying,
  firstDelivery,
  chat,
  contactBlocks,
  firstConversations,
  calls,
  support,
  firstNotices, // after the rides and tickets that some of them name
  customersBoard,
  ridePositions,
  platform,
  mapProvider,
  publicPages,
];
