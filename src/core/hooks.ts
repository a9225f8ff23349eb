import type { Socket } from 'socket.io-client';
import type { UserRole } from './config/appVariant';
import type { UserProfile } from './session/sessionTypes';

/**
 * What is asked of features in later folders: by the core, by other features, and by the app's root in its moments.
 * `fillHooks` connects the two at start-up.
 */
export interface AppHooks extends RootHooks {
  /** Ends a running call as failed. */
  endCalls(): Promise<void>;
  /** Forgets that the driver's app was trying to go online. */
  clearOnlineRecovery(): void;
  /** A driver who signs out takes no more rides: tells the server, while the token is valid. */
  endAvailability(): Promise<void>;
  /** The next driver session on this phone needs a new selfie check. A failure refuses the session being stored. */
  markVerificationDue(): Promise<void>;
  /** Sends the notification choices that the server has not confirmed, with the token they belong to. */
  flushPreferences(token: string): Promise<void>;
  /** Switches the notification choices to an account, or to nobody's. */
  selectPreferenceAccount(account: PreferenceAccount | null, mayTakeOverOldChoices?: boolean): void;
  /** Ends the recording of a trip and keeps what was recorded. */
  stopTripAudio(options: { sosProtected: boolean; notifyWhenSaved: boolean }): Promise<void>;
  /** Takes this phone off the server's list of push receivers; never fails. */
  unregisterPush(): Promise<void>;
  /** Takes the account's notifications off the phone's list; that of a running ride ends with the ride. */
  dismissNotifications(): Promise<void>;
  /** Notes on the phone's recent and favourite places whose they are, where an older version has not. */
  claimPlaces(): Promise<void>;
  /** Removes the recent and favourite places of a deleted account from the phone. */
  deletePlaces(accountId: string): Promise<void>;
  /** Removes from the phone where it was last, and where a deleted driver's day began. */
  deletePositions(accountId: string): Promise<void>;
  /** Removes the phone's notes of a new phone number or e-mail address: they count for one session only. */
  forgetContactChanges(account: Pick<UserProfile, 'id' | 'role'>): Promise<void>;
  /**
   * Removes what a registration whose answer was lost has left on the phone: with the sign-in its outcome is known, and a
   * deleted account must not come back by it.
   */
  forgetRegistration(account: Pick<UserProfile, 'role' | 'phone'>): Promise<void>;
  clearInbox(): void;
  clearNews(): void;
  /** `byForce`: the rider did not choose to go. A voucher that a link brought waits for their next sign-in. */
  clearRides(byForce: boolean): void;
  /** Forgets the offers and rides of the driver's account. */
  resetDispatch(): void;
  /** Forgets the top-up that a driver was about to transfer. */
  forgetTopup(): void;
  /** What a driver's positions are reported for beside a ride. Null: no parcel, or the parcels are not loaded yet. */
  carriedDelivery(): { deliveryRunId?: string; deliveryId?: string } | null;
  /** Ends the events about new offers. */
  stopDispatch(): void;
  /** The messages of a conversation have been seen: its notices may go. */
  conversationRead(conversationId: string): void;
  /** For an incoming call: sounds once, where account and operator allow it and `isWanted` still says so. */
  playNotifySound(role: UserRole, isWanted: () => boolean): Promise<void>;
  /** null until the driver's dispatch takes the answers. */
  relayOffer: RelayOfferActions | null;
  driverDossier: DriverDossierAccess;
}

/** Called by the app's root: as it starts, when a session begins or ends, on the way out of the app and back into it. */
interface RootHooks {
  /** Reads the last known position from the phone. The first screen waits for it. */
  restoreLastPosition(): Promise<unknown>;
  /** At start-up and on each return to the app. */
  loadVehicleCatalog(): Promise<unknown>;
  loadMapStyle(): Promise<unknown>;
  /** On each return to the app: a new try where only the plain map could be had. */
  refreshMapStyle(): Promise<unknown>;
  cleanUpTripAudio(): Promise<unknown>;

  /** Puts this phone on the server's list of push receivers. May fail; the next return to the app tries again. */
  registerPush(): Promise<unknown>;
  /** With nobody signed in: gives up the push token that a sign-out without a connection had to leave. May fail. */
  finishPushRemoval(): Promise<void>;
  /** Binds the inbox to the session's socket, until `leaveInbox`. */
  followInbox(): void;
  leaveInbox(): void;
  /** Lets the calls of this session ring; answers "release". */
  bindCalls(socket: Socket): () => void;
  /** Also while one is being placed. */
  isCallRunning(): boolean;
  /** The server moves a simulated phone. */
  moveSimulator(position: { lat: number; lng: number }): void;

  /** The rider's running ride is read again. */
  refreshRide(): Promise<unknown>;
  /** The driver's open offers are read again. */
  syncOffers(): Promise<unknown>;
  /** The driver is back after a long absence. With a ride they stay online. */
  setDriverOffline(): Promise<unknown>;

  /** Opens what a tapped notification leads to, if it came before there were screens. */
  openPendingNotification(): void;
}

export interface PreferenceAccount {
  id: string;
  role: 'rider' | 'driver';
}

/** The buttons below the notification of an offer that follows the running ride. */
export interface RelayOfferActions {
  skip(rideId: string, offerId: string): Promise<void>;
  clear(rideId: string): void;
  restoreRide(): Promise<void>;
  sync(): Promise<void>;
}

/** The driver's dossier as far as a change of contact details needs it. */
export interface DriverDossierAccess {
  /** null: the driver has no dossier. */
  read(signal?: AbortSignal): Promise<DossierContactView | null>;
  resubmit(
    revision: number,
    changes: { fieldKey: string; fingerprint: string; value: string }[],
    options: { emailVerificationProof?: string; signal?: AbortSignal },
  ): Promise<DossierContactView | null>;
  /**
   * Keeps a dossier for its pages, unless `isCurrent` says that its account has gone. It is one that `read` gave, or came
   * with the answer to a changed number and has still to be read like any answer.
   */
  store(accountId: string, token: string, dossier: unknown, isCurrent: () => boolean): Promise<void>;
}

export interface DossierContactView {
  applicationId: string;
  revision: number;
  /** "legacy": put together for a driver without an application. */
  source?: 'legacy' | null;
  fields: { key: string; fingerprint: string; value: unknown; status: string; submitted?: boolean }[];
}

const nothing = () => {};
const done = async () => {};

export const hooks: AppHooks = {
  restoreLastPosition: done,
  loadVehicleCatalog: done,
  loadMapStyle: done,
  refreshMapStyle: done,
  cleanUpTripAudio: done,
  registerPush: done,
  finishPushRemoval: done,
  followInbox: nothing,
  leaveInbox: nothing,
  bindCalls: () => nothing,
  isCallRunning: () => false,
  moveSimulator: nothing,
  refreshRide: done,
  syncOffers: done,
  setDriverOffline: done,
  openPendingNotification: nothing,

  endCalls: done,
  clearOnlineRecovery: nothing,
  endAvailability: done,
  markVerificationDue: done,
  flushPreferences: done,
  selectPreferenceAccount: nothing,
  stopTripAudio: done,
  unregisterPush: done,
  dismissNotifications: done,
  claimPlaces: done,
  deletePlaces: done,
  deletePositions: done,
  forgetContactChanges: done,
  forgetRegistration: done,
  clearInbox: nothing,
  clearNews: nothing,
  clearRides: nothing,
  resetDispatch: nothing,
  forgetTopup: nothing,
  carriedDelivery: () => null,
  stopDispatch: nothing,
  conversationRead: nothing,
  playNotifySound: done,
  relayOffer: null,
  driverDossier: { read: async () => null, resubmit: async () => null, store: done },
};

export function fillHooks(filled: Partial<AppHooks>): void {
  Object.assign(hooks, filled);
}
