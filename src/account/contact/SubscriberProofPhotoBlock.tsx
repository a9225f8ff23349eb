import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { FieldError } from '@/ui/forms/FormRow';
import { RegistrationPhotoGrid } from '@/ui/photos/RegistrationPhotoGrid';
import type { SubscriberProof } from './useContactSubscriberProof';

interface SubscriberProofPhotoBlockProps {
  proof: SubscriberProof;
  disabled: boolean;
  error: string | null;
}

/**
 * A photo of the text message that names the owner of the number. The slot opens the camera; the button opens the
 * library, for a screenshot of a message on this phone.
 */
export function SubscriberProofPhotoBlock({ proof, disabled, error }: SubscriberProofPhotoBlockProps) {
  const isPicking = proof.step !== null;
  return (
    <View style={styles.block}>
      <RegistrationPhotoGrid
        label="Thông tin thuê bao"
        hint="(TTTB gửi 1414)"
        required
        hideRowDividers
        minImages={1}
        maxImages={1}
        uris={[proof.photo?.uri]}
        disabled={disabled}
        loading={isPicking}
        onAdd={proof.takePhoto}
        onReplace={proof.takePhoto}
        onRemove={proof.remove}
      />
      <FieldError text={error ?? undefined} />
      <Button modern variant="outline" title="Chọn ảnh" disabled={disabled || isPicking} onPress={proof.choosePhoto} />
    </View>
  );
}

const styles = StyleSheet.create({
  block: { marginTop: 8 },
});
