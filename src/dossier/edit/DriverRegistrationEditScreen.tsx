import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { DRIVER_REGISTRATION_SECTIONS } from '@/core/screen/registrationSections';
import type { DriverRoutes } from '@/core/screen/routes';
import type { DossierField } from '../fields/dossierRecords';
import { canonicalDriverRegistrationSection } from '../fields/registrationTitles';
import { driverRegistrationSectionDisplayFields, driverRegistrationSections } from '../rules/dossierSections';
import { canEditDriverProfileField, canOpenDriverProfileField } from '../rules/fieldEditPolicy';
import { ClosedEditor } from './ClosedEditor';
import { DriverOnboardingEditForm } from './DriverOnboardingEditForm';
import { useDossierEditor, useOpenFormKey } from './useDossierEditor';

/**
 * Changes a whole section of the driver's dossier. Without a section this is the identity card, whose number is also
 * the tax code.
 */
export function DriverRegistrationEditScreen({ route }: NativeStackScreenProps<DriverRoutes, 'DriverProfileEdit'>) {
  const { registrationSection, resubmit = false } = route.params;
  const sectionId = canonicalDriverRegistrationSection(registrationSection) ?? 'identity';
  const editor = useDossierEditor('driver-documents');
  const { view, error, navigationProps } = editor;

  const section = view && driverRegistrationSections(view).find(({ id }) => id === sectionId);
  const fields = section && section.id !== 'personal' ? driverRegistrationSectionDisplayFields(section) : [];
  const canOpen = resubmit ? isRefusedAndEditable : canOpenDriverProfileField;
  const firstOpenable = fields.find(canOpen);
  const formKey = useOpenFormKey(view, sectionId, firstOpenable !== undefined);

  const title = DRIVER_REGISTRATION_SECTIONS.find(({ id }) => id === sectionId)?.title ?? 'Thông tin tài xế';
  if (!view || !fields.length || !formKey) {
    return (
      <ClosedEditor
        {...navigationProps}
        title={title}
        loading={editor.loading}
        text={
          !error &&
          (section
            ? 'Mục này đang chờ xác minh hoặc chưa được phép cập nhật.'
            : 'Mục này không có trong hồ sơ hiện tại.')
        }
        onRetry={error ? editor.refresh : undefined}
      />
    );
  }
  return (
    <DriverOnboardingEditForm
      key={formKey}
      {...navigationProps}
      view={view}
      field={firstOpenable ?? fields[0]}
      fields={fields}
      registrationSection={sectionId}
      title={title}
      resubmitOnly={resubmit}
      submitLabel={resubmit ? 'Nộp lại' : undefined}
      onReloaded={editor.replace}
      onSubmitted={editor.onSubmitted}
    />
  );
}

const isRefusedAndEditable = (field: DossierField) => field.status === 'REJECTED' && canEditDriverProfileField(field);
