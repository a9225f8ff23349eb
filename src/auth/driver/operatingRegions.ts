import { DRIVER_OPERATING_REGIONS } from '@/core/text/driverRegistrationRules';
import { normalizeOptionSearch, type SelectOption } from '@/ui/pickers/optionSearch';

type OperatingRegion = (typeof DRIVER_OPERATING_REGIONS)[number];

const [HO_CHI_MINH_CITY, HANOI] = DRIVER_OPERATING_REGIONS;

/** The regions where drivers can register. `value` is stored and sent. */
export const REGISTRATION_OPERATING_REGIONS: readonly (SelectOption & { value: OperatingRegion })[] = [
  {
    value: HO_CHI_MINH_CITY,
    label: 'TP. Hồ Chí Minh',
    aliases: ['HCM', 'TPHCM', 'Sài Gòn', 'Ho Chi Minh', 'TP Ho Chi Minh', 'Thành phố Hồ Chí Minh'],
  },
  { value: HANOI, label: 'Hà Nội', aliases: ['HN', 'Ha Noi', 'Thành phố Hà Nội'] },
];

/** The label of a stored region. Any other text is returned as it is. */
export function operatingRegionLabel(stored: string): string {
  const region = registrationOperatingRegion(stored);
  return REGISTRATION_OPERATING_REGIONS.find(({ value }) => value === region)?.label ?? region ?? stored;
}

/** The region that a text names in full, however it is spelt. */
export function registrationOperatingRegion(text: string): OperatingRegion | undefined {
  const wanted = normalizeOptionSearch(text);
  if (!wanted) return undefined;
  return REGISTRATION_OPERATING_REGIONS.find(({ value, label = '', aliases = [] }) =>
    [value, label, ...aliases].some((name) => normalizeOptionSearch(name) === wanted),
  )?.value;
}
