import { useNavigation, usePreventRemove } from '@react-navigation/native';
import { useRef } from 'react';
import { showAlert } from '@/platform/alert';
import type { DocumentsFormState } from './useDocumentsForm';

const GIVE_UP = 'Bỏ thay đổi chưa gửi?';
const UNCLEAR = 'Kết quả gửi chưa rõ. Kiểm tra trạng thái khi mở lại.';

/**
 * How the rider leaves a form of documents. If they are editing values on record, they first return to these. Entries
 * are dropped only after a question.
 */
export function useDocumentsExit(form: DocumentsFormState) {
  const navigation = useNavigation();
  const isLeaving = useRef(false);
  const { isEditing, isBusy, isNew, hasChanges, hasOpenSubmission } = form;
  const hasEntries = hasChanges || hasOpenSubmission;

  const ask = (giveUp: () => void, title: string, text?: string) => {
    const buttons = [
      { text: 'Tiếp tục chỉnh sửa', style: 'cancel' },
      { text: 'Bỏ qua', style: 'destructive', onPress: giveUp },
    ] as const;
    showAlert(title, text, { buttons });
  };

  const leave = (go: () => void) => {
    isLeaving.current = true;
    go();
  };

  /** What the back button and "Huỷ bỏ" do. */
  const exit = () => {
    if (isBusy) return;
    const wayOut = isEditing && !isNew ? form.drop : () => leave(navigation.goBack);
    if (!isEditing || !hasEntries) wayOut();
    else if (!hasOpenSubmission) ask(wayOut, GIVE_UP);
    else ask(wayOut, '', 'Chưa xác nhận kết quả gửi. Bạn có thể kiểm tra trạng thái hồ sơ khi mở lại.');
  };

  usePreventRemove(isEditing && (isBusy || !isNew || hasEntries), ({ data: { action } }) => {
    const go = () => navigation.dispatch(action);
    const isBack = action.type === 'GO_BACK' || action.type === 'POP';
    if (isLeaving.current) go();
    else if (isBusy)
      return; // stay until the sending or the photo is done
    else if (!isNew && isBack) exit();
    else if (hasEntries) ask(() => leave(go), GIVE_UP, hasOpenSubmission ? UNCLEAR : undefined);
    else go();
  });

  return {
    exit,
    /** Leaves without a question, after a send. */
    leave,
  };
}
