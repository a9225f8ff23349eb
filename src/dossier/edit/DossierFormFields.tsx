/*
 * Draws the visible fields of a form in their order and connects each one to the draft, the errors
 * and the lock that `form` holds. Photo fields get their slots, the others their text, and edits
 * go back through the handlers of `form`. The stored dossier in `view` gives the vehicle's
 * category, and its brand where the draft has none.
 */
import { StyleSheet, View } from 'react-native';
import { KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import type { DossierPhotoSlot } from '../fields/dossierDraft';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { driverProfileFieldRequired } from '../fields/requiredFields';
import { driverDossierDisplayedField } from '../rules/displayedField';
import { isVisibleDriverProfileField } from '../rules/fieldEditPolicy';
import { DossierFieldInput } from './DossierFieldInput';
import { DossierPhotoInput } from './DossierPhotoInput';
import { isDriverDossierSelectField } from './DriverDossierSelectField';
import type { useDriverDossierForm } from './useDriverDossierForm';

interface Props {
  view: DriverOnboardingView;
  form: ReturnType<typeof useDriverDossierForm>;
  /** False if the title already names the only field. */
  showLabels: boolean;
  /** The first field gets the focus when the page with this name opens. */
  focusOnEntry?: string;
}

/** The fields of a dossier form, in their order. */
export function DossierFormFields({ view, form, showLabels, focusOnEntry }: Props) {
  const { draft, fieldErrors, pickingPhoto } = form;
  const shown = form.shown.filter(isVisibleDriverProfileField);
  // Photos, choices, pick lists and locked fields are passed over. If a pick list comes first and
  // an address second, the address gets the focus.
  const first = shown.find((field) => field.editable && isTypedField(field));
  // Nothing is focused if no page is named, no field can be typed into, or the form is locked.
  const firstInput = useEntryInputFocus(Boolean(focusOnEntry && first) && !form.locked, focusOnEntry);
  // Whether a field is required can depend on what is entered in another, so the rule gets the
  // draft's values over the stored ones. With `??`, a field that the driver has emptied counts as
  // empty and does not fall back to its stored value.
  const entered = shown.map((field) => ({ ...field, value: draft.values[field.key] ?? field.value }));
  // The stored brand serves forms whose draft has no brand. Only the model field receives it: the
  // others get an empty text, so a new brand does not change that prop of these memoized inputs.
  const brand = draft.values.vehicleBrand ?? storedBrand(view);

  return (
    <View style={styles.fields}>
      {shown.map((field) => {
        const { key } = field;
        const shared = { field, error: fieldErrors[key], disabled: form.locked };
        return (
          <KeyboardFormAnchor key={key} id={key}>
            {field.input === 'images' ? (
              <DossierPhotoInput
                {...shared}
                slots={draft.photos[key] ?? NO_PHOTOS}
                token={form.token}
                pickingIndex={pickingPhoto?.fieldKey === key ? pickingPhoto.index : undefined}
                onCapture={form.capture}
                onRemove={form.removePhoto}
              />
            ) : (
              <DossierFieldInput
                {...shared}
                value={draft.values[key]}
                showLabel={showLabels}
                required={driverProfileFieldRequired(field, entered)}
                category={view.vehicleCategory}
                brand={key === 'vehicleModel' ? brand : ''}
                onChange={form.updateValue}
                inputRef={field === first ? firstInput : undefined}
              />
            )}
          </KeyboardFormAnchor>
        );
      })}
    </View>
  );
}

/**
 * Tells whether a field has a text input that can take the focus. The tax code is excluded because
 * it is always shown as fixed text.
 */
export const isTypedField = ({ key, input }: DossierField): boolean =>
  key !== 'personalTaxCode' && !isDriverDossierSelectField(key) && ['text', 'number', 'date'].includes(input);

/** For a document that is only required because of a choice in this form. */
const NO_PHOTOS: DossierPhotoSlot[] = [];

/**
 * Gives an empty text if the dossier has no brand field or the field has no value, which leaves
 * the model without a brand.
 */
function storedBrand({ fields }: DriverOnboardingView): string {
  const field = fields.find(({ key }) => key === 'vehicleBrand');
  return field ? String(driverDossierDisplayedField(field).value ?? '') : '';
}

const styles = StyleSheet.create({ fields: { gap: 16 } });
