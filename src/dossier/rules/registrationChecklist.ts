/*
 * Turns a dossier into checklist items, one for a section that has fields to show, with counts, a
 * tone, a label and a hint. `driverRegistrationSections` supplies the sections, `keepsFromWorking`
 * can narrow their fields, and `checklistItem` derives the rest from what remains. The tone names
 * only the most urgent state, while the hint lists all the counts above zero. Nothing is stored or
 * modified.
 */
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { isBlockingDriverReviewField, isMissingRequiredDriverReviewField } from '../fields/requiredFields';
import { awaitsItsSet, isExpiredPaper } from '../fields/reviewLabels';
import { type DriverRegistrationSection, driverRegistrationSections } from './dossierSections';

/** A section as the checklist of the registration shows it. */
export interface DriverRegistrationChecklistItem extends DriverRegistrationSection {
  /**
   * Besides required fields without a value, this includes expired papers that need renewal.
   */
  missing: number;
  rejected: number;
  /** How many submitted fields wait for review. */
  pending: number;
  /** The phone number has still to be verified. */
  phoneVerification: boolean;
  tone: ChecklistTone;
  label: string;
  /** The counts in words. Null if there is nothing to say. */
  hint: string | null;
}

type ChecklistTone = 'missing' | 'rejected' | 'pending' | 'verified' | 'optional';

const TONE_LABEL: Record<ChecklistTone, string> = {
  missing: 'Chờ bổ sung',
  rejected: 'Không hợp lệ',
  pending: 'Chờ xác minh',
  verified: 'Đã xác minh',
  optional: 'Chờ bổ sung',
};

/** `blockingOnly`: only what prevents the driver from working. */
export function driverRegistrationChecklist(
  view: DriverOnboardingView,
  blockingOnly = false,
): DriverRegistrationChecklistItem[] {
  return driverRegistrationSections(view).flatMap((section) => {
    // Counts and tone follow the narrowed fields; other properties, such as `status`, are still
    // those of the whole section.
    const fields = blockingOnly ? section.fields.filter(keepsFromWorking) : section.fields;
    return fields.length ? [checklistItem({ ...section, fields }, view)] : [];
  });
}

function checklistItem(
  section: DriverRegistrationSection,
  view: DriverOnboardingView,
): DriverRegistrationChecklistItem {
  // An optional field counts only once it is submitted, so a section of unsent optional fields has
  // nothing counted.
  const counted = section.fields.filter((field) => field.submitted || !field.optional);
  const count = (matches: (field: DossierField) => boolean) => counted.filter(matches).length;
  // The conditions are joined in one test, so a field that meets several still adds 1.
  const missing = count(
    (field) => !(field.submitted || field.optional) || isMissingRequiredDriverReviewField(field) || needsRenewal(field),
  );
  const rejected = count((field) => field.submitted && field.status === 'REJECTED');
  // The phone has its own hint, so counting it here would mention it twice.
  const pending = count((field) => field.key !== 'phone' && isPending(field));
  const phoneVerification = !view.phoneVerified && counted.some((field) => field.key === 'phone');

  // `toneOf` reads the constants above, so it can't be called before they are set.
  const tone = toneOf();
  const hints = [
    phoneVerification && 'Xác minh SĐT',
    missing > 0 && `Thiếu ${missing} mục`,
    rejected > 0 && `${rejected} mục cần sửa`,
    pending > 0 && `${pending} mục chờ xác minh`,
  ];
  return {
    ...section,
    missing,
    rejected,
    pending,
    phoneVerification,
    tone,
    label: phoneVerification && !missing ? 'Cần xác minh SĐT' : TONE_LABEL[tone],
    hint: hints.filter(Boolean).join(' · ') || null,
  };

  function toneOf(): ChecklistTone {
    // The order is the priority: 1 missing and 1 rejected give `missing`.
    if (missing || phoneVerification) return 'missing';
    if (rejected) return 'rejected';
    if (pending) return 'pending';
    return counted.length ? 'verified' : 'optional';
  }
}

function keepsFromWorking(field: DossierField): boolean {
  if (!isBlockingDriverReviewField(field)) return false;
  if (isMissingRequiredDriverReviewField(field)) return true;
  const { approvedInsuranceExpired, approvedInspectionExpired, approvedBadgeExpired } = field;
  if (approvedInsuranceExpired || approvedInspectionExpired || approvedBadgeExpired) return true;
  const { status, identityBundlePending, licenseBundlePending } = field;
  const isUndecided = status !== 'VERIFIED' || identityBundlePending || licenseBundlePending;
  // An approved value lets the driver go on working while a newer one is reviewed or refused.
  return Boolean(isUndecided && !field.hasApprovedValue);
}

/** Whether the document has expired, and the driver has not sent a new one. */
const needsRenewal = (field: DossierField) =>
  isExpiredPaper(field) && field.status === 'VERIFIED' && !awaitsItsSet(field);

function isPending(field: DossierField): boolean {
  if (!field.submitted) return false;
  // A verified field still waits if the rest of its set is undecided.
  return field.status === 'SUBMITTED' || (field.status === 'VERIFIED' && awaitsItsSet(field));
}
