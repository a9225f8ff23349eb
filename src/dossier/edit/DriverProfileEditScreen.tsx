import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { ContactFieldEditor } from '@/account/contact/ContactFieldEditor';
import { DriverPhoneChangeForm } from '@/account/contactChange/DriverPhoneChangeForm';
import type { DriverRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { DriverBankProfileEditScreen } from '../bank/DriverBankProfileEditScreen';
import { isDriverBankReviewKey } from '../fields/fieldKeys';
import { isDriverPersonalIdentityField } from '../rules/fieldEditPolicy';
import { DriverOnboardingEditScreen } from './DriverOnboardingEditScreen';
import { DriverRegistrationEditScreen } from './DriverRegistrationEditScreen';

type Props = NativeStackScreenProps<DriverRoutes, 'DriverProfileEdit'>;

/**
 * Every change of the dossier and of the driver's contact data starts here. The route's parameters decide which editor
 * opens.
 */
export function DriverProfileEditScreen(props: Props) {
  const { fieldKey, registrationSection = 'field' } = props.route.params;
  const accountId = useAuthStore(({ profile }) => profile?.id);
  const Editor = editorFor(props.route.params);
  return <Editor key={`${accountId}:${registrationSection}:${fieldKey}`} {...props} />;
}

function editorFor({ fieldKey, registrationSection: section }: Props['route']['params']) {
  const isPersonal = section === 'identity' && isDriverPersonalIdentityField({ key: fieldKey });
  if (section && section !== 'bank' && !isPersonal) return DriverRegistrationEditScreen;
  if (!section && (fieldKey === 'phone' || fieldKey === 'email')) return OwnContactEditor;
  if (fieldKey === 'phone') return DriverPhoneChangeForm;
  if (fieldKey === 'bank' || isDriverBankReviewKey(fieldKey)) return DriverBankProfileEditScreen;
  return fieldKey === 'personalTaxCode' ? DriverRegistrationEditScreen : DriverOnboardingEditScreen;
}

/** Changes the phone number or e-mail address of the account. */
const OwnContactEditor = ({ route, navigation }: Props) => (
  <ContactFieldEditor
    role="driver"
    kind={route.params.fieldKey === 'email' ? 'email' : 'phone'}
    onBack={() => navigation.goBack()}
  />
);
