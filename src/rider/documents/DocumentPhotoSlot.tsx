/*
 * Shows a document's single photo and passes adding, replacing and removing on to the form. While
 * editing, the draft decides what is seen; otherwise the record does. A locked field is read-only.
 */
import type { ProfileReviewField } from '@/account/review/riderReviewModel';
import { useAuthStore } from '@/core/session/authStore';
import { AccountFieldLabel } from '@/ui/forms/AccountEditTextField';
import { KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { mediaUrl } from '@/ui/images/mediaSources';
import { RegistrationPhotoGrid } from '@/ui/photos/RegistrationPhotoGrid';
import { documentValue } from './documentsDraft';
import { RecordLabel } from './RecordedValue';
import type { DocumentsFormState } from './useDocumentsForm';

interface Props {
  form: DocumentsFormState;
  field: ProfileReviewField;
}

/** The photo of one side of a document. */
export function DocumentPhotoSlot({ form, field }: Props) {
  const token = useAuthStore((state) => state.token);
  const { draft, isEditing } = form;
  const { key, label, imageUrl } = field;
  // A file left in the draft is ignored outside editing, so the reader then sees the recorded
  // photo.
  const file = isEditing ? draft.files[key] : undefined;
  // While editing, the draft's value counts: removing enters null, although the field still
  // carries the old `imageUrl`.
  const isOnRecord = isEditing ? documentValue(draft, key) : field.value;
  // A newly taken file comes before the recorded photo. The recorded one needs both a value and an
  // address.
  const picture = file ?? (isOnRecord && imageUrl ? mediaUrl(imageUrl) : null);

  return (
    <KeyboardFormAnchor id={key}>
      <RegistrationPhotoGrid
        label={label}
        uris={picture ? [picture] : []}
        token={token}
        minImages={1}
        maxImages={1}
        required
        hideRowDividers
        readOnly={form.isLocked(key)}
        disabled={form.isBusy}
        loading={form.photoKey === key}
        error={form.errorOf(field)}
        onAdd={() => void form.takePhoto(key)}
        onReplace={() => void form.takePhoto(key)}
        onRemove={() => form.enter(key, null)}
      >
        {isEditing ? <AccountFieldLabel label={label} required /> : <RecordLabel field={field} />}
      </RegistrationPhotoGrid>
    </KeyboardFormAnchor>
  );
}
