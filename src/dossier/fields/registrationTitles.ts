// Also for headers, which are there before anything else of the dossier is loaded.
import { DRIVER_REGISTRATION_SECTIONS } from '@/core/screen/registrationSections';
import type { DriverReviewGroup } from './dossierRecords';
import { DRIVER_REVIEW_GROUP_LABEL } from './reviewLabels';

/** The section that shows what an older section id or a review group names; the stickers have none any more. */
export function canonicalDriverRegistrationSection(id?: string | null, group?: string | null): string | undefined {
  if (id) return currentSection(id);
  if (group === 'identityDocument' || group === 'payment') return 'identity';
  return group === 'identity' ? 'portrait' : (group ?? undefined);
}

export function currentSection<Id extends string>(id: Id) {
  if (id === 'stickerRear') return 'stickerFront';
  return id === 'tax' ? 'identity' : id;
}

/** In the registration two groups hold less than elsewhere, and are named after what is left. */
export function driverRegistrationGroupLabel(group: DriverReviewGroup): string {
  if (group === 'identity') return 'Ảnh chân dung';
  return group === 'payment' ? 'Mã số thuế' : DRIVER_REVIEW_GROUP_LABEL[group];
}

/** What the page of a section is called; without one, or with an unknown one, it shows all of them. */
export function driverRegistrationTitle(section?: string, group?: string): string {
  const wanted = canonicalDriverRegistrationSection(section, group);
  const title = DRIVER_REGISTRATION_SECTIONS.find(({ id }) => id === wanted)?.title;
  const label = group && group in DRIVER_REVIEW_GROUP_LABEL && driverRegistrationGroupLabel(group as DriverReviewGroup);
  return title ?? (label || 'Thông tin tài xế');
}
