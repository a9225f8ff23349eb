/*
 * Shows one section of the documents in the shared edit layout and switches it between the values
 * on record and the inputs. The state from useDocumentsForm drives the button, the fields and the
 * popup, and a send that succeeds comes back through onSubmitted. Back and cancel both go through
 * exit, while the way out after a send goes through leave, so useDocumentsExit sees each of them.
 */
import { StyleSheet, View } from 'react-native';
import type { ProfileReviewView, RiderDocumentSection } from '@/account/review/riderReviewModel';
import { riderDocumentTitle } from '@/account/review/riderReviewModel';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { Button } from '@/ui/controls/Button';
import { SPACING } from '@/ui/theme/tokens';
import { ApprovedDocumentValues } from './ApprovedDocumentValues';
import { BankDocumentFields } from './BankDocumentFields';
import { IdentityDocumentFields } from './IdentityDocumentFields';
import { useDocumentsExit } from './useDocumentsExit';
import { type DocumentsFormState, useDocumentsForm } from './useDocumentsForm';

interface Props {
  view: ProfileReviewView;
  section: RiderDocumentSection;
  /** The review is being read. Meanwhile, and after a failure, the rider can type but not send. */
  reading: boolean;
  readFailed: boolean;
  /** A notification is about these fields. */
  focusKeys?: readonly string[];
  onRead: (view: ProfileReviewView) => void;
  /** Reads the review again after a failure. The entries stay. */
  onReadAgain: () => void;
  /** Leaves the form after a send. */
  onSubmitted: () => void;
}

/** One section of the rider's documents, as it is on record or while it is edited. */
export function DocumentsForm({ view, section, reading, readFailed, focusKeys, ...on }: Props) {
  const { onRead, onReadAgain, onSubmitted } = on;
  // The arrow function is needed: leave is declared on the next line and itself needs the form, so
  // reading it during this call would throw a ReferenceError. It must run after this render, not
  // inside the hook.
  const form = useDocumentsForm({ view, section, focusKeys, onRead, onSubmitted: () => leave(onSubmitted) });
  const { exit, leave } = useDocumentsExit(form);
  const { isEditing, isPending, isBusy, isSending } = form;
  const Fields = section === 'identity' ? IdentityDocumentFields : BankDocumentFields;

  useOperationErrorPopup(form.message, `rider-documents:${section}`, form.clearMessage);

  // While the section is only shown, canSend plays no part, so editing can start with nothing to
  // send. While it is edited, a draft that cannot be sent blocks the button. A failed read or a
  // pending review blocks it in both modes.
  return (
    <AccountEditScreenLayout
      title={riderDocumentTitle(section)}
      actionLabel={isPending && !isEditing ? undefined : actionLabel(form)}
      busy={isSending}
      waiting={reading}
      disabled={readFailed || isPending || isBusy || (isEditing && !form.canSend)}
      cancelDisabled={isBusy}
      cancelLabel={isEditing ? 'Huỷ bỏ' : 'Bỏ qua'}
      onSubmit={isEditing ? () => void form.save() : form.edit}
      onBack={exit}
      onCancel={exit}
      scrollContentKey={isEditing ? 'edit' : undefined}
      scrollRequest={form.scrollRequest}
    >
      <View style={styles.content}>
        <Fields form={form} />
        {!isEditing && <ApprovedDocumentValues fields={form.fields} />}
        {readFailed && (
          <Button title="Thử lại" variant="outline" loading={reading} disabled={isBusy} onPress={onReadAgain} />
        )}
      </View>
    </AccountEditScreenLayout>
  );
}

/**
 * The order of the checks matters. A new section that is not being edited offers to add data even
 * if isRefused is set; after that, a refusal wins in both modes. A new section in editing
 * therefore gets “Gửi duyệt”, unless it was refused.
 */
function actionLabel({ isEditing, isNew, isRefused }: DocumentsFormState): string {
  if (!isEditing && isNew) return 'Thêm thông tin';
  if (isRefused) return 'Nộp lại';
  return isEditing ? 'Gửi duyệt' : 'Cập nhật';
}

const styles = StyleSheet.create({
  content: { gap: SPACING.lg },
});
