import { type RouteProp, useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { profileReviewReturnAction } from '@/account/review/profileReviewReturnAction';
import type { DriverRoutes } from '@/core/screen/routes';
import { useDriverDossierError } from '@/core/screen/useOperationErrorPopup';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { Button } from '@/ui/controls/Button';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { useDriverOnboarding } from '../data/useDriverOnboarding';
import { DriverInitialDossierForm } from '../edit/DriverInitialDossierForm';
import { canonicalDriverRegistrationSection } from '../fields/registrationTitles';
import { driverRegistrationSectionDisplayFields, driverRegistrationSections } from '../rules/dossierSections';
import { DriverRegistrationOverview } from './DriverRegistrationOverview';
import { RegistrationSectionReview } from './RegistrationSectionReview';
import { sectionAction } from './sectionAction';
import { useFirstEntry } from './useFirstEntry';

interface Props {
  route: RouteProp<DriverRoutes, 'DriverAccountSection'>;
}

/** The state of the dossier's review: all sections, or one of them with the button to fill it in or correct it. */
export function DriverRegistrationScreen({ route }: Props) {
  const { registrationSection, reviewGroup } = route.params ?? {};
  const sectionId = canonicalDriverRegistrationSection(registrationSection, reviewGroup);
  const dossier = useDriverOnboarding();
  const { view, loading, refreshing, error } = dossier;
  useDriverDossierError(loading || refreshing ? null : error, view?.applicationId);

  const account = useAuthStore(signedInAccount);
  return (
    <RegistrationPage key={`${account}:${view?.applicationId}:${sectionId}`} dossier={dossier} sectionId={sectionId} />
  );
}

interface PageProps {
  dossier: ReturnType<typeof useDriverOnboarding>;
  sectionId: string | undefined;
}

function RegistrationPage({ dossier, sectionId }: PageProps) {
  const navigation = useNavigation<NativeStackNavigationProp<DriverRoutes>>();
  const { view, error, refresh, replace } = dossier;
  const isReading = dossier.loading || dossier.refreshing;
  const canSend = !isReading && !error;
  const firstEntry = useFirstEntry(view, sectionId, canSend);

  const section = view && driverRegistrationSections(view).find(({ id }) => id === sectionId);
  const isPersonal = section?.id === 'personal';
  const edit = (editor: DriverRoutes['DriverProfileEdit']) => navigation.push('DriverProfileEdit', editor);

  if (view && section && !isPersonal && firstEntry.isOpen) {
    return (
      <DriverInitialDossierForm
        view={view}
        fields={driverRegistrationSectionDisplayFields(section)}
        section={section.id}
        title={section.title}
        onDraftChanged={firstEntry.setUnsent}
        onReloaded={replace}
        onConfirmed={(saved) => {
          replace(saved);
          navigation.dispatch((state) => profileReviewReturnAction(state, 'driver-documents'));
        }}
      />
    );
  }

  const action = section && !isPersonal ? sectionAction(section, firstEntry.isSent) : null;
  return (
    <View style={styles.page}>
      <ScrollView
        keyboardShouldPersistTaps="handled" // also applies to its dialogs
        contentContainerStyle={styles.content}
        refreshControl={<PullToRefresh refreshing={dossier.pullRefreshing} onRefresh={dossier.pullRefresh} />}
      >
        {(dossier.loading || error) && (
          <LoadingOrFailed failed={error !== null} retrying={isReading} onRetry={refresh} />
        )}
        {section && (
          <RegistrationSectionReview
            view={view}
            section={section}
            onEdit={(fieldKey) => edit({ fieldKey })}
            onUpdated={replace}
          />
        )}
        {view && !section && sectionId && <Text style={styles.hint}>Mục này không có trong hồ sơ hiện tại.</Text>}
        {view && !sectionId && (
          <DriverRegistrationOverview
            view={view}
            onOpenSection={(registrationSection) =>
              navigation.push('DriverAccountSection', {
                section: 'private',
                detail: 'verification',
                registrationSection,
              })
            }
          />
        )}
        {!view && canSend && <Text style={styles.hint}>Hồ sơ đăng ký đang được đồng bộ.</Text>}
      </ScrollView>
      {action && (
        <View style={styles.footer}>
          <Button
            modern
            title={action.title}
            disabled={!action.opens || Boolean(error)}
            waiting={isReading}
            onPress={() => action.opens && edit(action.opens)}
          />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, ...APP_SURFACE.page },
  content: { ...FORM_CONTENT_STYLE, gap: SPACING.lg },
  hint: { ...APP_TEXT.muted, textAlign: 'center' },
  footer: { ...FORM_CONTENT_STYLE, paddingTop: SPACING.sm, paddingBottom: SPACING.md },
});
