// A driver's dossier as the server sends it, with the server's names. An operator checks it field by field before the
// driver may work.

export type DriverVehicleCategory = 'car' | 'bike';

/** Valid only if the field is `submitted`. */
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
  /** "legacy": created for a driver without an application. Screens that need an application treat it as no dossier. */
  source?: 'legacy' | null;
  vehicleCategory: DriverVehicleCategory;
  phoneVerified: boolean;
  /**
   * By section id: "entry" until the driver has filled in the section for the first time, "pending" once that was sent.
   */
  initialDossierSections?: Record<string, string> | null;
  /** By field key: the fingerprint of a field that the dossier does not list, but that a change may add. */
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
  /** Identifies the state of the field as it was read. Sent back with each change. */
  fingerprint: string;
  /** The revision that the last submission of this field has created. */
  submittedRevision?: number | null;

  /** The server lets the driver change it. */
  editable: boolean;
  /** Allows changing a verified field that is otherwise fixed. */
  editEnabled?: boolean | null;
  /** Fields whose pending change is withdrawn together with this one's. */
  cancelFieldKeys?: string[] | null;

  documentKey?: string | null;
  minImages?: number | null;
  maxImages?: number | null;
  /** The address of each photo in `value`, in the same order: a path on the server, or a file on the phone. */
  imageUrls?: string[] | null;

  /** An approved value stays in use while a newer one waits for review or was refused. */
  hasApprovedValue?: boolean | null;
  approvedValue?: DossierValue;
  approvedImageUrls?: string[] | null;
  approvedMinImages?: number | null;
  approvedMaxImages?: number | null;

  /** The expiry days (YYYY-MM-DD) of the document in use, of the submitted one and of the approved one. */
  expiresAt?: string | null;
  declaredExpiresAt?: string | null;
  approvedExpiresAt?: string | null;
  expirationRequired?: boolean | null;
  approvedInsuranceExpired?: boolean | null;
  approvedInspectionExpired?: boolean | null;
  approvedBadgeExpired?: boolean | null;
  approvedLicenseExpired?: boolean | null;

  /** The driver has asked to remove this value. */
  removalRequested?: boolean | null;
  /** The approved photos of the vehicle's ownership stay in use. */
  ownershipRetainedProof?: boolean | null;

  // A change of several fields is under review. Verified parts of it take effect together with the rest.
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
  /** A trimmed text, a day as YYYY-MM-DD, or the stored paths of photos. An empty value removes the stored one. */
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
