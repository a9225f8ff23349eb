import { Button } from '@/ui/controls/Button';

interface Props {
  /** Of the button that opens the camera. */
  title: string;
  /** A photo that was taken before and did not arrive. */
  unsentPhoto: string | null;
  isSending: boolean;
  disabled: boolean;
  /** Sends the photo that is `taken` already, else takes one. */
  onPhoto(taken: string | null): void;
}

/** For a photo as evidence: what was photographed may be over, so that one which did not arrive is offered once more. */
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
