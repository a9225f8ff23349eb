import type { Socket } from 'socket.io-client';
import type { UserRole } from './config/appVariant';
import type { UserProfile } from './session/sessionTypes';

/**
 * Functions of features in later folders, for the core, for other features and for the app's root. `fillHooks` sets
 * them at start-up.
 */
export interface AppHooks extends RootHooks {
  /** Ends a running call as failed. */
  endCalls(): Promise<void>;
  /** Forgets that the driver's app was trying to go online. */
  clearOnlineRecovery(): void;
  /** When a driver signs out: tells the server that they take no more rides. Needs the valid token. */
  endAvailability(): Promise<void>;
  /** Makes the next driver session on this phone start with a new selfie check. If it fails, a sign-in fails as well. */
  markVerificationDue(): Promise<void>;
  /** Sends the notification choices that the server has not confirmed, with the token they belong to. */
  flushPreferences(token: string): Promise<void>;
  /**
   * Switches to the notification choices of an account. Null: nobody is signed in. The old choices are those that the
   * phone had before each account had its own.
   */
  selectPreferenceAccount(account: PreferenceAccount | null, mayTakeOverOldChoices?: boolean): void;
  /** Ends the recording of a trip and keeps what was recorded. */
  stopTripAudio(options: { sosProtected: boolean; notifyWhenSaved: boolean }): Promise<void>;
  /** Removes this phone from the server's list of push receivers; never fails. */
  unregisterPush(): Promise<void>;
  /** Removes the account's notifications from the phone's list. That of a running ride stays until the ride ends. */
  dismissNotifications(): Promise<void>;
  /** Assigns recent and favourite places to the account if an older version of the app has stored them without one. */
  claimPlaces(): Promise<void>;
  /** Removes the recent and favourite places of a deleted account from the phone. */
  deletePlaces(accountId: string): Promise<void>;
  /** Removes the phone's last position, and the place where a deleted driver's day began. */
  deletePositions(accountId: string): Promise<void>;
  /** Removes an unfinished change of the phone number or e-mail address from the phone: it ends with the session. */
  forgetContactChanges(account: Pick<UserProfile, 'id' | 'role'>): Promise<void>;
  /**
   * Removes a stored registration whose answer was lost. After a sign-in its outcome is known, and after the deletion
   * of the account it must not create the account again.
   */
  forgetRegistration(account: Pick<UserProfile, 'role' | 'phone'>): Promise<void>;
  clearInbox(): void;
  clearNews(): void;
  /** After a sign-out by force, a voucher that came with a link is kept for the next sign-in. */
  clearRides(byForce: boolean): void;
  /** Forgets the offers and rides of the driver's account. */
  resetDispatch(): void;
  /** Forgets the top-up that a driver was about to transfer. */
  forgetTopup(): void;
  /** The parcel that the driver carries: their positions are reported for it. Null without one, or before it is loaded. */
  carriedDelivery(): { deliveryRunId?: string; deliveryId?: string } | null;
  /** Ends the events about new offers. */
  stopDispatch(): void;
  /** Marks the notices of a conversation as read, because the user has seen its messages. */
  conversationRead(conversationId: string): void;
  /** Plays the sound of an incoming call once, if the account and the operator allow it and `isWanted` is still true. */
  playNotifySound(role: UserRole, isWanted: () => boolean): Promise<void>;
  /** Null only before `fillHooks`. */
  relayOffer: RelayOfferActions | null;
  driverDossier: DriverDossierAccess;
}

/** Called by the app's root: at the start, when a session begins or ends, and when the user leaves the app or returns. */
interface RootHooks {
  /** Reads the last known position from the phone. The first screen waits for it. */
  restoreLastPosition(): Promise<unknown>;
  /** At start-up and on each return to the app. */
  loadVehicleCatalog(): Promise<unknown>;
  loadMapStyle(): Promise<unknown>;
  /** On each return to the app: loads the map's style again if only the plain map could be loaded before. */
  refreshMapStyle(): Promise<unknown>;
  cleanUpTripAudio(): Promise<unknown>;

  /** Puts this phone on the server's list of push receivers. May fail; the next return to the app tries again. */
  registerPush(): Promise<unknown>;
  /** While nobody is signed in: removes the push token that a sign-out without a connection could not remove. May fail. */
  finishPushRemoval(): Promise<void>;
  /** Keeps the inbox up to date through the session's socket, until `leaveInbox`. */
  followInbox(): void;
  leaveInbox(): void;
  /** Lets the incoming calls of this session ring. Returns the function that ends this. */
  bindCalls(socket: Socket): () => void;
  /** Also true while a call is being placed. */
  isCallRunning(): boolean;
  /** The server moves a simulated phone. */
  moveSimulator(position: { lat: number; lng: number }): void;

  /** Reads the rider's active ride again. */
  refreshRide(): Promise<unknown>;
  /** Reads the driver's open offers again. */
  syncOffers(): Promise<unknown>;
  /** After a driver's long absence: sets them offline, unless they have a ride or an offer. */
  setDriverOffline(): Promise<unknown>;

  /** Opens the screen of a notification that was tapped before the app had any screens. */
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
  /** Null if the driver has no dossier. */
  read(signal?: AbortSignal): Promise<DossierContactView | null>;
  resubmit(
    revision: number,
    changes: { fieldKey: string; fingerprint: string; value: string }[],
    options: { emailVerificationProof?: string; signal?: AbortSignal },
  ): Promise<DossierContactView | null>;
  /**
   * Keeps a dossier for the pages that show it, unless `isCurrent` is false. The dossier comes from `read`, or with the
   * answer to a changed phone number, where nobody has checked its fields yet.
   */
  store(accountId: string, token: string, dossier: unknown, isCurrent: () => boolean): Promise<void>;
}

export interface DossierContactView {
  applicationId: string;
  revision: number;
  /** "legacy" if the server has made the dossier for a driver without an application. */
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
