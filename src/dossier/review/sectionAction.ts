import { driverFieldsReviewState } from '@/account/review/profileReviewState';
import type { DriverRoutes } from '@/core/screen/routes';
import type { DossierField } from '../fields/dossierRecords';
import { type DriverRegistrationSection, driverRegistrationSectionDisplayFields } from '../rules/dossierSections';
import { canEditDriverProfileField, canOpenDriverProfileField, isDriverPortraitField } from '../rules/fieldEditPolicy';

/** The button below a section. */
interface SectionAction {
  title: 'Nộp lại' | 'Cập nhật';
  /** The editor that it opens. Null if there is nothing that the driver may change. */
  opens: DriverRoutes['DriverProfileEdit'] | null;
}

export const isRefused = ({ submitted, status }: DossierField): boolean => submitted && status === 'REJECTED';

/**
 * `isFirstEntrySent`: the section was filled in for the first time, and no operator has looked at it since. Fields that
 * were refused before can still be corrected, because the operator waits for them.
 */
export function sectionAction(section: DriverRegistrationSection, isFirstEntrySent: boolean): SectionAction {
  const refused = section.fields.filter(isRefused);
  const listed = driverRegistrationSectionDisplayFields(section);
  const target = refused.length
    ? refused.find((field) => canOpenDriverProfileField(field) && canEditDriverProfileField(field))
    : listed.find(canOpenDriverProfileField);
  const title = refused.length ? 'Nộp lại' : 'Cập nhật';
  const isWaiting = !refused.length && (isFirstEntrySent || driverFieldsReviewState(section.fields) === 'pending');
  if (!target || isWaiting) return { title, opens: null };

  const opens = editorOf(target, section.id, listed);
  return { title, opens: refused.length ? { ...opens, resubmit: true } : opens };
}

function editorOf(target: DossierField, section: string, listed: DossierField[]): DriverRoutes['DriverProfileEdit'] {
  if (!listed.some(({ key }) => key === target.key)) return { fieldKey: target.key };
  if (section === 'bank') return { fieldKey: 'bank' };
  const portrait = section === 'portrait' && listed.find(isDriverPortraitField);
  return portrait ? { fieldKey: portrait.key } : { fieldKey: target.key, registrationSection: section };
}
