import { isLocalApp, isStagingApp, type UserRole } from '@/core/config/appVariant';
import { API_BASE_URL } from '@/core/config/constants';
import { CURRENT_LEGAL_REVISIONS } from '@/core/config/legalRevisions';
import { appInfo } from '@/platform/appInfo';

// Release builds set `publicSiteUrl`. This default is a reserved domain, which belongs to nobody.
const DEFAULT_PUBLIC_SITE_URL = 'https://zuvo.example';

/** Base address of the operator's public pages. Local and staging builds read them from their own backend. */
export const publicSiteUrl = `${isStagingApp() || isLocalApp() ? API_BASE_URL : productionSite()}/review-docs`;

function productionSite(): string {
  const { publicSiteUrl: setting } = appInfo.settings;
  return typeof setting === 'string' && setting ? setting.replace(/\/$/, '') : DEFAULT_PUBLIC_SITE_URL;
}

const { riderPrivacy, riderTerms, driverPrivacy, driverAgreement } = CURRENT_LEGAL_REVISIONS;

/** The pages that the apps open in the browser. */
export const PUBLIC_WEB_LINKS = {
  riderTerms: `${publicSiteUrl}/terms/customer?revision=${riderTerms}`,
  riderPrivacy: `${publicSiteUrl}/privacy/customer?revision=${riderPrivacy}`,
  driverTerms: `${publicSiteUrl}/terms/driver?revision=${driverAgreement}`,
  driverPrivacy: `${publicSiteUrl}/privacy/driver?revision=${driverPrivacy}`,
  riderLegal: riderLegalUrl(),
  driverLegal: driverLegalUrl(),
  support: `${publicSiteUrl}/help`,
} as const;

/** Both documents of a rider on one page. */
export function riderLegalUrl(privacy: string = riderPrivacy, terms: string = riderTerms): string {
  const revisions = `riderPrivacy=${encodeURIComponent(privacy)}&riderTerms=${encodeURIComponent(terms)}`;
  return `${publicSiteUrl}/terms?${revisions}#rider`;
}

/** Both documents of a driver on one page. */
export function driverLegalUrl(privacy: string = driverPrivacy, agreement: string = driverAgreement): string {
  const revisions = `driverPrivacy=${encodeURIComponent(privacy)}&driverAgreement=${encodeURIComponent(agreement)}`;
  return `${publicSiteUrl}/terms?${revisions}#driver`;
}

export interface LegalLink {
  key: 'terms' | 'privacy';
  title: string;
  url: string;
}

/** The documents that an account page lists. */
export function accountLegalLinks(role?: UserRole | null): LegalLink[] {
  const forDriver = role === 'driver';
  return [
    {
      key: 'terms',
      title: 'Điều khoản sử dụng',
      url: forDriver ? PUBLIC_WEB_LINKS.driverTerms : PUBLIC_WEB_LINKS.riderTerms,
    },
    {
      key: 'privacy',
      title: 'Chính sách quyền riêng tư',
      url: forDriver ? PUBLIC_WEB_LINKS.driverPrivacy : PUBLIC_WEB_LINKS.riderPrivacy,
    },
  ];
}
