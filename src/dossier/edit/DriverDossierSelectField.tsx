/*
 * Chooses the list for a field that is picked and not typed, and reports the choice through
 * `onChange`. Banks have a control of their own; regions, brands and models share the searchable
 * one. The models follow from the category and the brand, so that field stays closed until there
 * is a brand.
 */
import { type ReactNode, useMemo } from 'react';
import { REGISTRATION_OPERATING_REGIONS, registrationOperatingRegion } from '@/auth/driver/operatingRegions';
import { SearchableSelectField } from '@/ui/pickers/SearchableSelectField';
import { BankNameField } from '../bank/BankNameField';
import type { DriverVehicleCategory } from '../fields/dossierRecords';
import { registrationVehicleBrandOptions, registrationVehicleModelOptions } from '../fields/vehicleBrandOptions';

interface Props {
  fieldKey: string;
  label: string;
  showLabel?: boolean;
  labelContent?: ReactNode;
  value: string;
  category: DriverVehicleCategory;
  /** The vehicle's brand, which decides the models. */
  brand: string;
  required?: boolean;
  disabled?: boolean;
  error?: string;
  onChange: (value: string) => void;
}

/**
 * Decides which fields are sent to this component. A key added here without a case or options of
 * its own would get an empty list that accepts any text.
 */
const KEYS = ['bankName', 'operatingProvince', 'vehicleBrand', 'vehicleModel'];
const MAX_LENGTH = 255;

export const isDriverDossierSelectField = (key: string): boolean => KEYS.includes(key);

/** A field of the dossier that is picked from a list. Banks and vehicles that are not in it can be typed. */
export function DriverDossierSelectField({ fieldKey, category, brand, ...field }: Props) {
  const look = { ...field, appearance: 'underline' } as const;
  // A brand of only spaces counts as none.
  const hasBrand = Boolean(brand.trim());
  // Runs for each key, as a hook must not depend on the `switch` below. Banks and regions take no
  // options from it.
  const options = useMemo(() => {
    if (fieldKey === 'vehicleBrand') return registrationVehicleBrandOptions(category);
    return fieldKey === 'vehicleModel' ? registrationVehicleModelOptions(category, brand) : [];
  }, [fieldKey, category, brand]);

  switch (fieldKey) {
    case 'bankName':
      return <BankNameField {...look} />;
    // A stored region that is not recognized is shown as it is, so the driver still sees it. Other
    // text cannot be entered, since `allowCustom` is not set.
    case 'operatingProvince':
      return (
        <SearchableSelectField
          {...look}
          options={REGISTRATION_OPERATING_REGIONS}
          value={registrationOperatingRegion(field.value) ?? field.value}
        />
      );
    case 'vehicleModel':
      return (
        <SearchableSelectField
          {...look}
          options={options}
          allowCustom
          maxLength={MAX_LENGTH}
          disabled={field.disabled || !hasBrand}
          placeholder={hasBrand ? undefined : 'Chọn hãng xe trước'}
        />
      );
    default:
      return <SearchableSelectField {...look} options={options} allowCustom maxLength={MAX_LENGTH} />;
  }
}
