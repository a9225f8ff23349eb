import { DriverDossierGuidance } from '../data/DriverDossierGuidance';
import type { DriverVehicleCategory } from '../fields/dossierRecords';

interface Props {
  category?: DriverVehicleCategory;
  showInstructions?: boolean;
  /** Form fields follow below the guidance. */
  beforeFields?: boolean;
}

/** Explains which bank account a driver can be paid to, with a sample of its QR code. */
export const BankAccountGuidance = ({ category = 'car', ...guidance }: Props) => (
  <DriverDossierGuidance groupId="bank" category={category} {...guidance} />
);
