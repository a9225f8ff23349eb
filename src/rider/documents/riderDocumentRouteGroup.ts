import {
  RIDER_DOCUMENT_SECTIONS,
  type RiderDocumentSection,
  riderDocumentKeys,
} from '@/account/review/riderReviewModel';
import type { RiderRoutes } from '@/core/screen/routes';

const SECTION_OF_ROUTE: Partial<Record<keyof RiderRoutes, RiderDocumentSection>> = {
  RiderIdentityProfile: 'identity',
  RiderTaxProfile: 'identity', // the tax code is part of this section
  RiderBankProfile: 'bank',
};

/** The section that a route opens; null for the overview. */
export function riderDocumentRouteGroup(
  routeName: string,
  { group, fieldKeys = [] }: NonNullable<RiderRoutes['RiderDocumentsUpdate']> = {},
): RiderDocumentSection | null {
  if (group) return group === 'tax' ? 'identity' : group;
  const own = SECTION_OF_ROUTE[routeName as keyof RiderRoutes];
  if (own) return own;
  const named = RIDER_DOCUMENT_SECTIONS.filter((section) =>
    riderDocumentKeys(section).some((key) => fieldKeys.includes(key)),
  );
  return named.length === 1 ? named[0] : null;
}
