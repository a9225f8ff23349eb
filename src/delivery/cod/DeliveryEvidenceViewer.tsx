import { pathId } from '@/core/api/pathId';
import { useAuthStore } from '@/core/session/authStore';
import { privateImageSource } from '@/ui/images/mediaSources';
import { ImageViewerModal } from '@/ui/photos/ImageViewerModal';
import { deliveryPath } from '../store/deliveryApi';

interface Props {
  orderId: string;
  /** Null: nothing is shown. */
  evidenceId: string | null;
  onClose(): void;
}

/** A photo that is stored with an order, full screen. */
export function DeliveryEvidenceViewer({ orderId, evidenceId, onClose }: Props) {
  const token = useAuthStore((state) => state.token);
  if (!evidenceId || !token) return null;
  const source = privateImageSource(token, deliveryPath(orderId, `/cod/evidence/${pathId(evidenceId)}`));
  return (
    <ImageViewerModal
      visible
      uri={source.uri}
      imageSource={{ ...source, cache: 'reload' }}
      title="Chứng từ"
      onClose={onClose}
    />
  );
}
