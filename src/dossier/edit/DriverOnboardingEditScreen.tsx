import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import type { DriverRoutes } from '@/core/screen/routes';
import { driverOnboardingFieldLabel } from '../data/onboardingLabels';
import type { DossierField } from '../fields/dossierRecords';
import { isDriverContactKey } from '../fields/fieldKeys';
import { canEditDriverProfileField, isVisibleDriverProfileField } from '../rules/fieldEditPolicy';
import { ClosedEditor } from './ClosedEditor';
import { DriverContactEditForm } from './DriverContactEditForm';
import { DriverOnboardingEditForm } from './DriverOnboardingEditForm';
import { useDossierEditor, useOpenFormKey } from './useDossierEditor';

/** Changes one field of the driver's dossier. */
export function DriverOnboardingEditScreen({ route }: NativeStackScreenProps<DriverRoutes, 'DriverProfileEdit'>) {
  const { fieldKey, resubmit = false } = route.params;
  const editor = useDossierEditor('driver-editor');
  const { view, error, navigationProps } = editor;
  const field = view?.fields.find((one) => one.key === fieldKey && isVisibleDriverProfileField(one));

  const mayEdit = field !== undefined && field.key !== 'phone' && canEditDriverProfileField(field);
  const formKey = useOpenFormKey(view, fieldKey, mayEdit);

  if (!view || !field || !formKey) {
    return (
      <ClosedEditor
        {...navigationProps}
        title={field ? driverOnboardingFieldLabel(field) : 'Thông tin cá nhân'}
        loading={editor.loading}
        text={(field || !error) && closedText(field?.status)}
        onRetry={error ? editor.refresh : undefined}
      />
    );
  }

  const form = { ...navigationProps, view, onReloaded: editor.replace, onSubmitted: editor.onSubmitted };
  const isContact = isContactField(field);
  if (isContact && view.source !== 'legacy') {
    return <DriverContactEditForm key={formKey} {...form} />;
  }
  const contactFields = isContact ? view.fields.filter(isContactField) : []; // one row opens both fields
  return (
    <DriverOnboardingEditForm
      key={formKey}
      {...form}
      {...(contactFields.length > 1 && { title: 'Người liên hệ khẩn cấp', fields: contactFields })}
      field={field}
      resubmitOnly={resubmit}
      submitLabel={resubmit ? 'Nộp lại' : undefined}
    />
  );
}

const isContactField = ({ key }: DossierField) => isDriverContactKey(key);

const closedText = (status?: string) =>
  status === 'VERIFIED'
    ? 'Thông tin này đã được xác minh và chỉ được xem. Liên hệ hỗ trợ nếu cần thay đổi.'
    : 'Mục này chưa được phép chỉnh sửa hoặc đang chờ Admin xử lý.';
