/*
 * Shows the photos of one document in a grid and reports captures and removals to the parent,
 * which holds the slots. A set that counts as old is read-only in the grid and can only be
 * replaced as a whole, with the button below it. Both ways end in `onCapture`, whose arguments
 * tell them apart.
 */
import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { AccountFieldLabel } from '@/ui/forms/AccountEditTextField';
import { RegistrationPhotoGrid } from '@/ui/photos/RegistrationPhotoGrid';
import { ACCOUNT_TYPOGRAPHY } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { driverOnboardingFieldLabel } from '../data/onboardingLabels';
import { dossierPhotoPolicy, hasLegacyDossierPhotos } from '../fields/documentPhotoPolicy';
import type { DossierPhotoSlot } from '../fields/dossierDraft';
import type { DossierField } from '../fields/dossierRecords';

interface Props {
  field: DossierField;
  slots: DossierPhotoSlot[];
  /** The session token. */
  token: string | null;
  error?: string;
  disabled: boolean;
  /** The slot that a photo is being taken for. */
  pickingIndex?: number;
  /**
   * Without an index the photo is added; with one it replaces the photo in that slot. `replaceAll`
   * starts a new set, so after a capture for a set of eight only the new photo is left.
   */
  onCapture: (field: DossierField, index?: number, replaceAll?: boolean) => void;
  onRemove: (field: DossierField, index: number) => void;
}

/**
 * The grid's maximum for an old set whose field states none. The current policy's maximum is not
 * used for such a set, since it may already hold more photos.
 */
const MOST_OLD_PHOTOS = 30;

/** The photos of one document. Memoized, so that typing into other fields does not render them again. */
export const DossierPhotoInput = memo(function DossierPhotoInput(props: Props) {
  // A `pickingIndex` of 0 means the first slot, so it is compared with `undefined` below and not
  // tested for truth.
  const { field, slots, token, error, disabled, pickingIndex, onCapture, onRemove } = props;
  const { minImages, maxImages, slotLabels, optionalPages } = dossierPhotoPolicy(field);
  // Worked out from the current slots on each render: once the set has been replaced, the usual
  // labels, limits and buttons return.
  const isOldSet = hasLegacyDossierPhotos(field, slots);
  const canChange = field.editable && !isOldSet;
  const label = driverOnboardingFieldLabel(field);

  return (
    <View>
      <RegistrationPhotoGrid
        label={label}
        uris={slots.map((slot) => slot.display)}
        token={token}
        itemLabels={isOldSet || optionalPages ? undefined : slotLabels}
        optionalPages={optionalPages}
        hint={optionalPages && canChange ? 'Chỉ chụp các trang cần để xác minh.' : undefined}
        minImages={minImages}
        maxImages={isOldSet ? (field.maxImages ?? MOST_OLD_PHOTOS) : maxImages}
        readOnly={!canChange}
        disabled={disabled}
        loading={pickingIndex !== undefined}
        loadingIndex={pickingIndex}
        error={error}
        hideLastDivider
        onAdd={() => onCapture(field)}
        onReplace={(index) => onCapture(field, index)}
        onRemove={(index) => onRemove(field, index)}
      >
        <AccountFieldLabel label={label} required={!field.optional} />
        {field.reason ? <Text style={styles.reason}>{field.reason}</Text> : null}
      </RegistrationPhotoGrid>
      {isOldSet && field.editable ? (
        <Button
          modern
          variant="outline"
          title="Thay bộ ảnh"
          disabled={disabled}
          onPress={() => onCapture(field, 0, true)}
        />
      ) : null}
    </View>
  );
});

const styles = StyleSheet.create({
  reason: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.danger },
});
