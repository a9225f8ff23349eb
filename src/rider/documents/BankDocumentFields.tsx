/*
 * Shows the bank account either as inputs with guidance or as recorded values, depending on
 * `isEditing`. The fields are split by `image`: those without go into one shared block, those with
 * one each get a photo slot below it. The draft, locks and errors belong to `form`, and entries go
 * back to it through `form.enter`, so nothing is kept here.
 */
import { BankAccountFields } from '@/dossier/bank/BankAccountFields';
import { DriverDossierGuidance } from '@/dossier/data/DriverDossierGuidance';
import { KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { DocumentPhotoSlot } from './DocumentPhotoSlot';
import { documentText } from './documentsDraft';
import { RecordedValue } from './RecordedValue';
import type { DocumentsFormState } from './useDocumentsForm';

const GUIDE = 'Chụp rõ QR của tài khoản nhận tiền chính chủ. Thông tin mới được dùng sau khi duyệt.';

/** The bank account to which a rider gets money back, and its QR code. */
export function BankDocumentFields({ form }: { form: DocumentsFormState }) {
  const { draft, fields, isEditing, isBusy } = form;
  // Errors, locks and the read-only rows are all built from this list, so a field with an image
  // appears in none of them and is handled by its photo slot alone.
  const inputs = fields.filter(({ image }) => !image);

  return (
    <>
      {isEditing && (
        <DriverDossierGuidance
          groupId="bank"
          category="car"
          instructionText={GUIDE}
          bundledDocumentKeys={['bankAccountQr']}
          beforeFields
        />
      )}
      <KeyboardFormAnchor id="bank">
        {isEditing ? (
          <BankAccountFields
            draft={{
              bankName: documentText(draft, 'bankName'),
              bankAccount: documentText(draft, 'bankAccount'),
              bankAccountHolder: documentText(draft, 'bankAccountHolder'),
            }}
            errors={Object.fromEntries(inputs.map((field) => [field.key, form.errorOf(field)]))}
            disabled={isBusy}
            lockedFields={inputs.map(({ key }) => key).filter(form.isLocked)}
            onChange={(change) => {
              // A change can carry several keys at once, for example a bank name together with an
              // account number. Each is entered on its own.
              for (const [key, value] of Object.entries(change)) form.enter(key, value);
            }}
          />
        ) : (
          inputs.map((field) => <RecordedValue key={field.key} field={field} />)
        )}
      </KeyboardFormAnchor>
      {fields
        .filter(({ image }) => image)
        .map((field) => (
          <DocumentPhotoSlot key={field.key} form={form} field={field} />
        ))}
    </>
  );
}
