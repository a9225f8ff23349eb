import { Button } from '@/ui/controls/Button';

interface Props {
  /** The title of the button that opens the camera. */
  title: string;
  /** A photo whose upload has failed. */
  unsentPhoto: string | null;
  isSending: boolean;
  disabled: boolean;
  /** Called with the photo to send again, or with null to take a new one. */
  onPhoto(taken: string | null): void;
}

/**
 * Buttons for a photo as evidence. A photo whose upload has failed can be sent again, because it may be too late for a
 * new one.
 */
export function EvidenceButtons({ title, unsentPhoto, isSending, disabled, onPhoto }: Props) {
  return (
    <>
      {unsentPhoto && (
        <Button title="Gửi lại ảnh" loading={isSending} disabled={disabled} onPress={() => onPhoto(unsentPhoto)} />
      )}
      <Button
        variant="outline"
        icon="camera-outline"
        title={title}
        loading={isSending && !unsentPhoto}
        disabled={disabled}
        onPress={() => onPhoto(null)}
      />
    </>
  );
}
