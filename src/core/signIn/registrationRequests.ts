/** What a rider's sign-up form sends. */
export interface RiderApplication {
  phone: string;
  applicantName: string;
  email?: string;
  profilePhotoUrl?: string;
  referralCode?: string;
  privacyPolicyVersion: string;
  termsVersion: string;
}

/** The application with the proofs that are sent with it. */
export interface RiderRegistration extends RiderApplication {
  phoneVerificationProof?: string;
  emailVerificationProof?: string;
  phoneVerificationCode?: string;
  password?: string;
}

/** What a driver's basic application sends. */
export interface DriverApplication {
  phone: string;
  phoneVerificationProof: string;
  email: string;
  applicantInformation: {
    fullName: string;
    /** 12 digits. */
    idNumber: string;
    /** YYYY-MM-DD. */
    dateOfBirth: string;
    gender: string;
    operatingProvince: string;
  };
  vehicleType: string;
  fuelType: 'GASOLINE' | 'ELECTRIC';
  /** Cars only. */
  vehicleSelection?: { fuelType: 'GASOLINE' | 'ELECTRIC'; passengers: 4 | 6 };
  /** Motorbikes only. */
  bikeVehicleClass?: 'MANUAL' | 'ELECTRIC';
  referralCode?: string;
  privacyPolicyVersion?: string;
  partnerAgreementVersion?: string;
}

/** An application as it is sent. Repeated with the same key, it never creates a second account. */
export interface DriverRegistration {
  application: DriverApplication;
  registrationKey: string;
  /** Absent: a full application, which only older versions of the app prepared. */
  kind?: 'full' | 'basic';
}

/** Turns an approved application into an account. */
export interface RegistrationCompletion {
  phone: string;
  otp: string;
  password: string;
  referralCode?: string;
}
