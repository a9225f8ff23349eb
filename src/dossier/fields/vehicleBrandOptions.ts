/*
 * Looks up brands and models in `REGISTRATION_VEHICLE_BRANDS` for the pickers. Each lookup is
 * limited to one kind of vehicle first, then compares normalized names, so a model list depends on
 * the brand being recognised.
 */
import { normalizeOptionSearch, type SelectOption } from '@/ui/pickers/optionSearch';
import type { DriverVehicleCategory } from './dossierRecords';
import { REGISTRATION_VEHICLE_BRANDS, type VehicleBrand } from './vehicleBrands';

const brandsOf = (category: DriverVehicleCategory) =>
  REGISTRATION_VEHICLE_BRANDS.filter((entry) => entry.category === category);

/** The brand with this name or alias, however it is written. */
export function registrationVehicleBrand(category: DriverVehicleCategory, written: string): VehicleBrand | undefined {
  const wanted = normalizeOptionSearch(written);
  // The whole name must match, not a part of it: 'Piaggio' does not find Vespa through its alias
  // 'Piaggio Vespa'. The first match wins.
  return brandsOf(category).find(({ brand, aliases }) =>
    [brand, ...aliases].some((name) => normalizeOptionSearch(name) === wanted),
  );
}

export const registrationVehicleBrandOptions = (category: DriverVehicleCategory): SelectOption[] =>
  brandsOf(category).map(({ brand, aliases }) => ({ value: brand, aliases }));

/** The models of a written brand, the current ones first. */
export function registrationVehicleModelOptions(category: DriverVehicleCategory, writtenBrand: string): SelectOption[] {
  const brand = registrationVehicleBrand(category, writtenBrand);
  return brand ? [...brand.models, ...brand.legacyModels].map((value) => ({ value })) : [];
}
