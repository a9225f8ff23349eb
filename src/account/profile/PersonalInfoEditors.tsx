import { useAuthStore } from '@/core/session/authStore';
import { ContactFieldEditor } from '../contact/ContactFieldEditor';
import { RiderReviewEditModal } from '../review/RiderReviewEditModal';
import type { ProfileReviewField } from '../review/riderReviewModel';
import type { useRiderReview } from '../review/useRiderReview';
import { RiderDisplayNameEditor } from './RiderDisplayNameEditor';

/** An open editor, and whose value it edits. */
export interface PersonalInfoEdit {
  accountId: string;
  what: 'name' | 'phone' | 'email' | ProfileReviewField;
}

interface Props {
  edit: PersonalInfoEdit | null;
  review: ReturnType<typeof useRiderReview>;
  onClose: () => void;
}

/** An open editor stays open when the session is renewed, for example after a changed phone number. */
export function PersonalInfoEditors({ edit, review, onClose }: Props) {
  const accountId = useAuthStore((state) => state.profile?.id);
  const { view, replace, refresh } = review;
  if (!edit || edit.accountId !== accountId) return null;

  const closeAndRead = () => {
    onClose();
    void refresh();
  };
  const { what } = edit;
  if (what === 'phone' || what === 'email') {
    return <ContactFieldEditor role="rider" kind={what} presentation="modal" onBack={closeAndRead} />;
  }
  if (!view) return null;
  if (what === 'name') {
    return (
      <RiderDisplayNameEditor
        name={view.name ?? ''}
        onClose={onClose}
        onSaved={(name) => {
          replace({ ...view, name });
          closeAndRead();
        }}
      />
    );
  }
  return (
    <RiderReviewEditModal
      view={view}
      field={what}
      onClose={onClose}
      onSaved={(saved) => {
        replace(saved);
        onClose();
      }}
    />
  );
}
