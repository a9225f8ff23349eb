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
  /** Those of the section, of which there is at least one. */
  fields: readonly DossierField[];
  section: string;
  title: string;
  /** Whether the form is still needed: for what was not sent yet or is being sent, or until the driver has read its message. */
  onDraftChanged: (dirty: boolean) => void;
  /** The dossier after an accepted send. */
  onConfirmed: (view: DriverOnboardingView) => void;
  /** A dossier that the form has read by itself. */
  onReloaded: (view: DriverOnboardingView) => void;
}

/** Fills in a section of the dossier for the first time, with a header of its own in place of the page's. */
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
