/*
 * Chooses between three views from one review: loading or failed, the overview, or the form of a
 * section. The review comes from useRiderReview, and the section from the route's name and
 * parameters. Opening a row navigates to RiderDocumentsUpdate with a group, which leads back to
 * this component with a section. The form returns newer reviews through replace.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { profileReviewReturnAction } from '@/account/review/profileReviewReturnAction';
import { riderDocumentTitle } from '@/account/review/riderReviewModel';
import { useRiderReview } from '@/account/review/useRiderReview';
import type { RiderRoutes } from '@/core/screen/routes';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { useAuthStore } from '@/core/session/authStore';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { DocumentsForm } from './DocumentsForm';
import { RiderDocumentsOverview } from './RiderDocumentsOverview';
import { riderDocumentRouteGroup } from './riderDocumentRouteGroup';

type DocumentsRoute =
  'RiderRegistration' | 'RiderDocumentsUpdate' | 'RiderIdentityProfile' | 'RiderTaxProfile' | 'RiderBankProfile';

/** The rider's identity card, tax code and bank account: an overview, or the section that the route names. */
export function RiderDocumentsUpdateScreen({ navigation, route }: NativeStackScreenProps<RiderRoutes, DocumentsRoute>) {
  const { view, loading, error, failed, refresh, replace } = useRiderReview();
  const accountId = useAuthStore((state) => state.profile?.id);
  const section = riderDocumentRouteGroup(route.name, route.params);
  useOperationErrorPopup(error, 'rider-documents-read');

  // Only a missing view brings up the loading screen. If a later read fails, the view is still
  // there and the form stays mounted with its entries.
  if (!view) {
    const title = section ? riderDocumentTitle(section) : 'Thông tin khách hàng';
    return (
      <AccountEditScreenLayout title={title} onBack={() => navigation.goBack()}>
        <LoadingOrFailed failed={failed} retrying={loading} onRetry={refresh} />
      </AccountEditScreenLayout>
    );
  }
  if (!section) {
    return (
      <RiderDocumentsOverview
        view={view}
        onBack={() => navigation.goBack()}
        onOpen={(group) => navigation.navigate('RiderDocumentsUpdate', { group })}
      />
    );
  }
  // The key ties the entries to one account and section: another rider gets a new form, while a
  // renewed session of the same rider keeps it. The return action is computed from the navigation
  // state at the time of the dispatch.
  return (
    <DocumentsForm
      key={`${accountId}:${section}`}
      view={view}
      section={section}
      reading={loading}
      readFailed={failed}
      focusKeys={route.params?.fieldKeys}
      onRead={replace}
      onReadAgain={() => void refresh()}
      onSubmitted={() => navigation.dispatch((state) => profileReviewReturnAction(state, 'rider-documents'))}
    />
  );
}
