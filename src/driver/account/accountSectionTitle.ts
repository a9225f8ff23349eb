import type { DriverRoutes } from '@/core/screen/routes';
import { driverRegistrationTitle } from '@/dossier/fields/registrationTitles';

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
