import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useLayoutEffect } from 'react';
import type { DriverRoutes } from '@/core/screen/routes';
import { BankEditForm } from '../bank/BankEditForm';
import { receivingAccountDraft } from '../data/receivingAccount';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { canEditDriverProfileField } from '../rules/fieldEditPolicy';
import { DriverOnboardingEditForm } from './DriverOnboardingEditForm';

interface Props {
  view: DriverOnboardingView;
  /** The fields of the section, of which there is at least one. */
  fields: readonly DossierField[];
  section: string;
  title: string;
  /** Called with true while the form must stay open: it has unsent entries, is sending, or shows an error. */
  onDraftChanged: (dirty: boolean) => void;
  /** Called with the dossier after a successful send. */
  onConfirmed: (view: DriverOnboardingView) => void;
  /** Called with a newer dossier that the form has read. */
  onReloaded: (view: DriverOnboardingView) => void;
}

/**
 * Fills in a section of the dossier for the first time. The form has its own header, which replaces that of the page.
 */
export function DriverInitialDossierForm(props: Props) {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const { view, fields, section, title } = props;
  const { onDraftChanged, onConfirmed, onReloaded } = props;

  useLayoutEffect(() => {
    navigation.setOptions({ headerShown: false });
    return () => navigation.setOptions({ headerShown: true });
  }, [navigation]);

  const isBank = section === 'bank';
  const form = {
    view,
    onDraftChanged,
    onReloaded,
    onSubmitted: onConfirmed,
    onBack: () => navigation.goBack(),
    onHelp: () =>
      navigation.navigate(
        'DriverProfileEditHelp',
        isBank ? { section: 'bank', category: view.vehicleCategory } : { section: 'dossier' },
      ),
  };
  if (isBank) {
    return <BankEditForm {...form} initial={receivingAccountDraft(view)} onSubmittedClose={() => {}} />;
  }
  return (
    <DriverOnboardingEditForm
      {...form}
      field={fields.find(canEditDriverProfileField) ?? fields[0]}
      fields={fields}
      registrationSection={section === 'portrait' ? undefined : section}
      title={title}
    />
  );
}
