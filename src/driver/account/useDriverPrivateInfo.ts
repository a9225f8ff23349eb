import { useAuthStore } from '@/core/session/authStore';
import { useDriverOnboarding } from '@/dossier/data/useDriverOnboarding';
import { useDriverPrivateProfile } from '@/dossier/data/useDriverPrivateProfile';
import { driverProfileReviewFields } from '@/dossier/rules/reviewSelection';

const NO_REVIEW = 'Chưa tải được kết quả xác minh. Thông tin hiện có vẫn được hiển thị; vui lòng thử lại để chỉnh sửa.';

/** What the driver's personal page shows: their record, the private data and the dossier, read together. */
export function useDriverPrivateInfo() {
  const dossier = useDriverOnboarding();
  const record = useDriverPrivateProfile();
  const mayHaveDossier = useAuthStore(({ profile }) => typeof profile?.driverOnboardingPending === 'boolean');

  const { driver, pending } = record;
  const { view } = dossier;
  const review = view && driverProfileReviewFields(view, { kind: 'personal' }).length > 0 ? view : null;
  const hasDossier = mayHaveDossier || view !== null || Boolean(driver?.onboarding);

  const busy = record.loading || record.refreshing || dossier.loading || dossier.refreshing;
  const failures = [record.accountError, record.privateError, record.requestsError, dossier.error].filter(Boolean);
  if (failures.length === 0 && hasDossier && !review && !dossier.loading) failures.push(NO_REVIEW);
  const failure = [...new Set(failures)].join('\n');

  return {
    record,
    /** The dossier, if it has personal data. Then these are shown, and changed there. */
    review,
    readsReview: dossier.loading,
    replaceReview: dossier.replace,
    busy,
    failure,
    /** Without a dossier the account itself can be changed, unless an operator is reviewing a change. */
    editable: !hasDossier && !busy && !failure && driver !== null && pending === null,
    refresh: () => void Promise.all([dossier.refresh(), record.refresh()]),
    pullRefresh: () => void Promise.all([dossier.pullRefresh(), record.pullRefresh()]),
    pullRefreshing: dossier.pullRefreshing || record.pullRefreshing,
  };
}
