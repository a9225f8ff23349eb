import type { DriverRoutes } from '@/core/screen/routes';
import { canonicalDriverRegistrationSection, driverRegistrationTitle } from '@/dossier/fields/registrationTitles';

/** What the header of an account page says. */
export function accountSectionTitle({
  section,
  detail,
  registrationSection,
  reviewGroup,
}: DriverRoutes['DriverAccountSection'] = {}): string {
  if (section === 'services') return 'Dịch vụ';
  if (section === 'settings') return 'Cài đặt';
  if (detail === 'verification') return driverRegistrationTitle(registrationSection, reviewGroup);
  return detail === 'legal' ? '' : 'Thông tin cá nhân';
}

/** Identifies a page, so that a notification for one page does not replace a form that is being filled in on another. */
export function accountSectionId({
  section = 'private',
  detail,
  registrationSection,
  reviewGroup,
}: DriverRoutes['DriverAccountSection'] = {}): string {
  if (detail !== 'verification') return section;
  return `${detail}:${canonicalDriverRegistrationSection(registrationSection, reviewGroup) ?? ''}`;
}
