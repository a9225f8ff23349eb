import type { NavigatorScreenParams } from '@react-navigation/native';

/**
 * Records that a route carries. The owner of a record adds its type here by declaration merging:
 *
 *     declare module '@/core/screen/routes' {
 *       interface RouteRecords { newsArticle: NewsArticle }
 *     }
 *
 * Names in use: `placePoint`, `voucher`, `newsArticle`, `notification`.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled by the owners of the records
export interface RouteRecords {}

type Carried<Name extends string> = Name extends keyof RouteRecords ? RouteRecords[Name] : unknown;

type NoParams = undefined;
type LocationField = 'pickup' | 'intermediateDestination' | 'dropoff';
type InboxTab = 'notifications' | 'news' | 'messages';

interface FirstPinParams {
  /** The PIN is asked for because the user wants to sign out. */
  intent?: 'firstSignOut';
}

interface TripDetailsParams {
  rideId: string;
  /** Key of the ride's own page. If the user cancels on the details, that page gets the ride as `cancelRideId`. */
  cancellationSourceKey?: string;
  cancellationAllowed?: boolean;
}

interface TransportContractParams {
  rideId: string;
  title?: string;
  includedVatAmount?: number | null;
  includedVatPercent?: number | null;
}

interface ChatThreadParams {
  conversationId?: string;
  rideId?: string;
  peerName?: string | null;
  peerPhone?: string | null;
}

/** Undefined if the page is opened from the account. It then leads to the list of rides. */
type SupportCenterParams =
  { rideId: string; deliveryId?: undefined } | { deliveryId: string; rideId?: undefined } | undefined;

interface ReferralWalletSectionParams {
  section?: 'withdraw' | 'withdrawals' | 'history' | 'usage';
}

// --- signed out; phones are 10-digit national numbers ---

export type SharedAuthRoutes = {
  Login: { phone?: string; role?: 'rider' | 'driver' } | undefined;
  RegistrationPhone: { phone?: string; resume?: boolean } | undefined;
  RegistrationPhoneOtp: { phone: string; returnToRegistration?: boolean };
  PinLogin: { phone: string; role: 'rider' | 'driver' };
  Register: { phone: string };
  ForgotPassword: { phone?: string; role?: 'rider' | 'driver'; resume?: boolean; intent?: 'otpLogin' } | undefined;
};

export type RiderAuthRoutes = SharedAuthRoutes & {
  RiderApply: { phone?: string } | undefined;
  RiderRegisterOtp: { phone: string };
};

export type DriverAuthRoutes = SharedAuthRoutes & {
  DriverPrivacyConsent: { nextIntent?: 'login' | 'register' } | undefined;
  DriverRegisterCategory: { phone?: string } | undefined;
  DriverApply: { phone?: string } | undefined;
  DriverRegisterOtp: { phone: string };
};

// --- signed in ---

export type SharedSignedInRoutes = {
  ChatList: NoParams;
  ChatThread: ChatThreadParams;
  BlockedContacts: NoParams;
};

export type RiderTabRoutes = {
  RiderHome: NoParams;
  NotificationInbox: { tab?: InboxTab } | undefined;
  RiderHistory: NoParams;
  RiderProfile: { openAvatar?: boolean } | undefined;
};

export type RiderRoutes = SharedSignedInRoutes & {
  RiderTabs: NavigatorScreenParams<RiderTabRoutes> | undefined;
  RiderCreatePin: FirstPinParams | undefined;
  RiderBooking:
    | {
        draftBooking?: boolean;
        keepSelectedVehicle?: boolean;
        openSchedulePicker?: boolean;
        /** The field that the location picker edits when the rider goes back to it. */
        locationEditField?: LocationField;
        /** The rider has pressed "cancel" on the trip details of this ride. */
        cancelRideId?: string;
        voucher?: string;
      }
    | undefined;
  RiderArrivalPayment: { rideId: string };
  RiderTripDetails: TripDetailsParams & { fromHistory?: boolean };
  RiderTransportContract: TransportContractParams;
  RiderLocationPicker:
    | {
        autoFocus?: boolean;
        source?: 'home' | 'booking';
        activeField?: LocationField;
        initialStep?: 'search' | 'confirmPickup' | 'confirmDropoff';
        presetDropoff?: Carried<'placePoint'>;
        confirmPickupAfterPresetDropoff?: boolean;
        changeActiveRide?: { field: 'pickup' | 'dropoff'; rideId: string };
        bookingPreset?: 'bike' | 'car' | 'scheduled';
      }
    | undefined;
  RiderVouchers: { fareAmount?: number; fareQuoteToken?: string; selectForBooking?: boolean } | undefined;
  RiderVoucherDetails: {
    voucher: Carried<'voucher'>;
    fareAmount?: number;
    paymentMethod?: string;
    selectForBooking?: boolean;
  };
  RiderPersonalInfo: { completePhone?: boolean; returnToBooking?: boolean } | undefined;
  RiderRegistration: NoParams;
  RiderDocumentsUpdate: { fieldKeys?: string[]; group?: 'identity' | 'tax' | 'bank' } | undefined;
  RiderIdentityProfile: NoParams;
  RiderTaxProfile: NoParams;
  RiderBankProfile: NoParams;
  RiderBankHelp: NoParams;
  RiderContactEdit: { field: 'phone' | 'email'; returnToBooking?: boolean };
  RiderGeneralSettings: NoParams;
  RiderLegalDocuments: NoParams;
  RiderSettings: NoParams;
  RiderWallet: NoParams;
  RiderReferralWallet: NoParams;
  RiderReferralWalletSection: ReferralWalletSectionParams;
  RiderReferralRewards: NoParams;
  RiderFarePreview: NoParams;
  RiderNews: NoParams;
  RiderNewsDetails: { article: Carried<'newsArticle'> };
  RiderNotificationDetails: { notification: Carried<'notification'> };
  RiderSupportCenter: SupportCenterParams;
  RiderSupportTicketDetails: { ticketId: string };
  // staging and local builds only
  RiderDeliveries: NoParams;
  RiderDeliveryBooking: NoParams;
  RiderDelivery: { deliveryId: string };
  RiderCodCases: NoParams;
};

export type DriverRoutes = SharedSignedInRoutes & {
  DriverSelfieGate: { enableSearchAfterVerification?: boolean } | undefined;
  DriverDashboard: { enableSearchOnOpen?: boolean } | undefined;
  DriverDestination: NoParams;
  DriverFunctions: NoParams;
  DriverRideRequest: {
    rideId: string;
    offerId?: string | null;
    offerExpiresAt?: string | null;
    /** A relay offer, shown beside the running ride `activeRideId`. */
    mode?: 'relay';
    activeRideId?: string;
    /** The driver has pressed "cancel" on the trip details of this ride. */
    cancelRideId?: string;
    /** The ride has ended, and the page shows its earnings. A new offer opens above this page, not in its place. */
    showsEarnings?: boolean;
  };
  DriverTripDetails: TripDetailsParams;
  DriverTransportContract: TransportContractParams;
  DriverHistory: NoParams;
  DriverCustomers: { highlightQueue?: boolean } | undefined;
  DriverOpenBoard: NoParams;
  DriverProfile: NoParams;
  DriverLegalDocuments: NoParams;
  DriverCreatePin: FirstPinParams | undefined;
  DriverAccountSection:
    | {
        section?: 'private' | 'services' | 'settings';
        detail?: 'account' | 'verification' | 'legal';
        registrationSection?: string;
        reviewGroup?: string;
      }
    | undefined;
  DriverProfileEdit: { fieldKey: string; registrationSection?: string; resubmit?: boolean };
  DriverProfileEditHelp: { section?: 'bank' | 'dossier'; category?: 'bike' | 'car' } | undefined;
  DriverGeneralSettings: NoParams;
  DriverWallet: NoParams;
  DriverTopup: NoParams;
  DriverEarnings: NoParams;
  DriverReferralWallet: NoParams;
  DriverReferralWalletSection: ReferralWalletSectionParams;
  DriverReferralRewards: NoParams;
  DriverNews: NoParams;
  DriverNewsDetails: { article: Carried<'newsArticle'> };
  NotificationInbox: { tab?: InboxTab } | undefined;
  DriverSupportCenter: SupportCenterParams;
  DriverSupportTicketDetails: { ticketId: string };
  // staging and local builds only
  DriverDeliveries: NoParams;
  DriverDeliveryRun: NoParams;
  DriverDelivery: { deliveryId: string };
  DriverCodCases: NoParams;
};

/** All routes of both apps. Only one role's stack exists at a time. */
export type AppRoutes = RiderAuthRoutes & DriverAuthRoutes & RiderRoutes & DriverRoutes;

declare global {
  namespace ReactNavigation {
    interface RootParamList extends AppRoutes {}
  }
}
