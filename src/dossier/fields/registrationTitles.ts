// A small file of its own, because headers need it before the rest of the dossier is loaded.
import { DRIVER_REGISTRATION_SECTIONS } from '@/core/screen/registrationSections';
import type { DriverReviewGroup } from './dossierRecords';
import { DRIVER_REVIEW_GROUP_LABEL } from './reviewLabels';

/** The section for an older section id, or for a review group. The stickers no longer have a section. */
export function canonicalDriverRegistrationSection(id?: string | null, group?: string | null): string | undefined {
  if (id) return currentSection(id);
  if (group === 'identityDocument' || group === 'payment') return 'identity';
  return group === 'identity' ? 'portrait' : (group ?? undefined);
}

export function currentSection<Id extends string>(id: Id) {
  if (id === 'stickerRear') return 'stickerFront';
  return id === 'tax' ? 'identity' : id;
}

/** In the registration, two groups have fewer fields than elsewhere, so they have other names. */
export function driverRegistrationGroupLabel(group: DriverReviewGroup): string {
  if (group === 'identity') return 'Ảnh chân dung';
  return group === 'payment' ? 'Mã số thuế' : DRIVER_REVIEW_GROUP_LABEL[group];
}

/** The title of a section's page, or a general one if there is no such section. */
export function driverRegistrationTitle(section?: string, group?: string): string {
  const wanted = canonicalDriverRegistrationSection(section, group);
  const title = DRIVER_REGISTRATION_SECTIONS.find(({ id }) => id === wanted)?.title;
  const label = group && group in DRIVER_REVIEW_GROUP_LABEL && driverRegistrationGroupLabel(group as DriverReviewGroup);
  return title ?? (label || 'Thông tin tài xế');
}
