// A driver's dossier as the server tells it: what an operator checks before the driver may work, field by field. The names
// are the server's.

export type DriverVehicleCategory = 'car' | 'bike';

/** Counts only while the field is `submitted`. */
export type DriverReviewStatus = 'SUBMITTED' | 'REJECTED' | 'VERIFIED';

export type DriverReviewGroup =
  'identity' | 'identityDocument' | 'license' | 'vehicle' | 'cooperative' | 'payment' | 'additional';

type DossierInput = 'text' | 'number' | 'date' | 'choice' | 'images' | 'phone';

/** Dates as YYYY-MM-DD; photos as the ordered list of their stored paths. */
export type DossierValue = string | number | string[] | null;

export interface DriverOnboardingView {
  applicationId: string;
  /** Rises with every accepted change and with every decision of an operator. */
  revision: number;
  /** The layout of this record. */
  version: number;
  /** "legacy": put together for a driver without an application. Screens that need one treat it as none. */
  source?: 'legacy' | null;
  vehicleCategory: DriverVehicleCategory;
  phoneVerified: boolean;
  /** Section id: "entry" while the driver fills it in for the first time, "pending" once that was sent. */
  initialDossierSections?: Record<string, string> | null;
  /** Field key: the fingerprint of a field that is not listed, but that a change may add. */
  dependentFieldFingerprints?: Record<string, string> | null;
  fields: DossierField[];
}

export interface DossierField {
  /** A plain key, or "document:" and the document key for photos. */
  key: string;
  label: string;
  group: DriverReviewGroup;
  input: DossierInput;
  value: DossierValue;
  options?: DossierOption[] | null;
  maxLength?: number | null;
  optional?: boolean | null;

  status: DriverReviewStatus;
  submitted: boolean;
  /** Why the operator refused it. */
  reason?: string | null;
  reviewedAt?: string | null;
  /** The state of the field as it was read; goes back with each change. */
  fingerprint: string;
  /** The revision that the last submission of this field made. */
  submittedRevision?: number | null;

  /** The server lets the driver change it. */
  editable: boolean;
  /** Frees a verified field that is otherwise fixed. */
  editEnabled?: boolean | null;
  /** Fields whose waiting change is withdrawn with this one's. */
  cancelFieldKeys?: string[] | null;

  documentKey?: string | null;
  minImages?: number | null;
  maxImages?: number | null;
  /** Where each photo of `value` can be read, in its order: a path of the server, or a file kept on the phone. */
  imageUrls?: string[] | null;

  /** An approved value stays in use while a newer one waits for review or was refused. */
  hasApprovedValue?: boolean | null;
  approvedValue?: DossierValue;
  approvedImageUrls?: string[] | null;
  approvedMinImages?: number | null;
  approvedMaxImages?: number | null;

  /** Days (YYYY-MM-DD) on which the document in use, the submitted one and the approved one expire. */
  expiresAt?: string | null;
  declaredExpiresAt?: string | null;
  approvedExpiresAt?: string | null;
  expirationRequired?: boolean | null;
  approvedInsuranceExpired?: boolean | null;
  approvedInspectionExpired?: boolean | null;
  approvedBadgeExpired?: boolean | null;
  approvedLicenseExpired?: boolean | null;

  /** The driver asked to take this document out. */
  removalRequested?: boolean | null;
  /** The approved photos of the vehicle's ownership stay in use. */
  ownershipRetainedProof?: boolean | null;

  // A change of a whole set waits for review. What is verified of it already applies with the rest.
  identityBundlePending?: boolean | null;
  licenseBundlePending?: boolean | null;
  vehicleChangeSubmitted?: boolean | null;
  ownershipChangePending?: boolean | null;
  /** A verified field of a vehicle change that may be sent again. */
  vehicleChangePending?: boolean | null;
}

export interface DossierOption {
  value: string;
  label: string;
}

/** One field of what a form sends for review. */
export interface DossierChange {
  fieldKey: string;
  fingerprint: string;
  /** A trimmed text, a day as YYYY-MM-DD, or the stored paths of photos; an empty one withdraws the value. */
  value: string | string[];
}

/** What a form remembers of a send until its outcome is known. */
export interface DossierSubmission {
  /** The revision that the changes were based on. */
  revision: number;
  changes: DossierChange[];
}

/** The pictures that show how one document is photographed. */
export interface DossierSampleDocument {
  documentKey: string;
  images: { id: string; label: string }[];
}
