import type { DossierSubmission, DossierValue, DriverOnboardingView } from '../fields/dossierRecords';

export const DRIVER_DOSSIER_SUBMISSION_UNCONFIRMED =
  'Chưa xác nhận được kết quả gửi hồ sơ. Vui lòng thử lại để kiểm tra.';

/**
 * Whether a dossier that was read after a send without an answer contains that send. An operator may have decided on it
 * since, but a decision keeps the value and the revision of a submission.
 */
export function driverDossierSubmissionWasSaved(
  { revision, fields }: DriverOnboardingView,
  submission: DossierSubmission,
): boolean {
  if (revision <= submission.revision || submission.changes.length === 0) return false;
  return submission.changes.every(({ fieldKey, value }) => {
    const field = fields.find(({ key }) => key === fieldKey);
    return (
      field?.submittedRevision === submission.revision + 1 &&
      comparable(fieldKey, field.value) === comparable(fieldKey, value)
    );
  });
}

/** Sent as digits, but the server may answer with a number. */
const NUMBER_KEYS = ['manufactureYear', 'seatCount'];

function comparable(key: string, value: DossierValue): string {
  const given = value ?? '';
  return JSON.stringify(NUMBER_KEYS.includes(key) && given !== '' ? Number(given) : given);
}
