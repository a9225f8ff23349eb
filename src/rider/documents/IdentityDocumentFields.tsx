/*
 * Lays out the identity section: the text fields first, then the photos, whatever their order in
 * the form. While editing, guidance comes on top and the texts become number inputs; otherwise
 * they are shown as recorded values. Photo slots are used in both modes and get the whole form.
 * What the rider types goes to form.enter and comes back through the draft, so the inputs keep no
 * state of their own.
 */
import type { ProfileReviewField } from '@/account/review/riderReviewModel';
import { DriverDossierGuidance } from '@/dossier/data/DriverDossierGuidance';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { numberInput } from '@/ui/forms/numberInput';
import { DocumentPhotoSlot } from './DocumentPhotoSlot';
import { documentText } from './documentsDraft';
import { RecordedValue } from './RecordedValue';
import type { DocumentsFormState } from './useDocumentsForm';

const GUIDE =
  'Nhập đủ 12 số CCCD, kể cả số 0 đầu. Kiểm tra mã số thuế được điền sẵn. Chụp hai mặt cùng một thẻ, rõ bốn góc và ' +
  'tránh lóa.';
/**
 * The length for cccdNumber is also the test for a complete card number below, so changing it
 * changes when the tax code is required.
 */
const MAX_LENGTH: Record<string, number> = { cccdNumber: 12, personalTaxCode: 13 };

/** Number and photos of the rider's identity card, and the tax code. */
export function IdentityDocumentFields({ form }: { form: DocumentsFormState }) {
  const { fields, isEditing } = form;
  return (
    <>
      {isEditing && (
        <DriverDossierGuidance
          groupId="identity"
          category="car"
          instructionText={GUIDE}
          bundledDocumentKeys={['cccdFront', 'cccdBack']}
          beforeFields
        />
      )}
      {fields
        .filter(({ image }) => !image)
        .map((field) => (
          <KeyboardFormAnchor key={field.key} id={field.key}>
            {isEditing ? <NumberField form={form} field={field} /> : <RecordedValue field={field} />}
          </KeyboardFormAnchor>
        ))}
      {fields
        .filter(({ image }) => image)
        .map((field) => (
          <DocumentPhotoSlot key={field.key} form={form} field={field} />
        ))}
    </>
  );
}

function NumberField({ form, field }: { form: DocumentsFormState; field: ProfileReviewField }) {
  const { draft, isBusy } = form;
  const { key, label } = field;
  const isTaxCode = key === 'personalTaxCode';
  // The tax code becomes required once the card number is complete: with 11 digits it is still
  // optional, with 12 it is required. Other number fields are required from the start.
  const isRequired = !isTaxCode || documentText(draft, 'cccdNumber').length === MAX_LENGTH.cccdNumber;
  // A tax code that is cleared is entered as null, while a cleared card number stays an empty
  // string.
  return (
    <AccountEditTextField
      label={label}
      required={isRequired}
      {...numberInput(documentText(draft, key), MAX_LENGTH[key], (digits) =>
        form.enter(key, isTaxCode ? digits || null : digits),
      )}
      editable={!isBusy && !form.isLocked(key)}
      error={form.errorOf(field)}
    />
  );
}
