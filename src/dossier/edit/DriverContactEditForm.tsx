import { useRef } from 'react';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { AccountEditModalLayout } from '@/ui/account/AccountEditModalLayout';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { DriverContactFields } from './DriverContactFields';
import { editTitle } from './editTitle';
import { useDriverContactForm } from './useDriverContactForm';
import { useDriverDossierExit } from './useDriverDossierExit';

interface Props {
  /** The screen's current dossier. */
  view: DriverOnboardingView;
  title?: string;
  presentation?: 'screen' | 'modal';
  /** For the card with the personal details: fields that wait for review cannot be changed. */
  supplementOnly?: boolean;
  /** Called with the dossier after a successful send. */
  onSubmitted: (view: DriverOnboardingView) => void;
  /** Called with a newer dossier that the form has read. */
  onReloaded: (view: DriverOnboardingView) => void;
  onBack: () => void;
  onHelp?: () => void;
}

/**
 * Adds, changes or removes the driver's emergency contact. If `view` changes, the entries are kept, so no new `key` is
 * needed.
 */
export function DriverContactEditForm({
  view,
  title = 'Người liên hệ khẩn cấp',
  presentation = 'screen',
  supplementOnly = false,
  onSubmitted,
  onReloaded,
  onBack,
  onHelp,
}: Props) {
  const isPage = presentation === 'screen';
  const isSubmitted = useRef(false);
  const submitted = (saved: DriverOnboardingView) => {
    isSubmitted.current = true;
    onSubmitted(saved);
  };
  const form = useDriverContactForm({ view, supplementOnly, onSubmitted: submitted, onReloaded });
  const { busy } = form;
  useOperationErrorPopup(form.error, view.applicationId, form.clearError);
  useDriverDossierExit(isSubmitted, isPage && form.hasDraftChanges, isPage && busy);

  const action = {
    actionLabel: 'Gửi yêu cầu',
    busy,
    disabled: !form.canSend,
    onSubmit: form.save,
    onCancel: onBack,
  };
  const content = (
    <DriverContactFields
      value={form.draft}
      errors={form.fieldErrors}
      onChange={form.change}
      disabled={busy}
      locked={form.locked}
      autoFocusFirst={isPage}
    />
  );

  const heading = editTitle(title);
  return isPage ? (
    <AccountEditScreenLayout {...action} title={title} contentHeading={heading} onBack={onBack} onHelp={onHelp}>
      {content}
    </AccountEditScreenLayout>
  ) : (
    <AccountEditModalLayout {...action} title={heading}>
      {content}
    </AccountEditModalLayout>
  );
}
