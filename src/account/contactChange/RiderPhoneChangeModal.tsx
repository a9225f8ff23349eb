import type { UserProfile } from '@/core/session/sessionTypes';
import { PhoneChangePage } from './PhoneChangePage';

interface RiderPhoneChangeModalProps {
  onUpdated: (profile: UserProfile) => void;
  onClose: () => void;
}

/** For a rider whose account has a number already: they move to another one. */
export function RiderPhoneChangeModal({ onUpdated, onClose }: RiderPhoneChangeModalProps) {
  const finish = (profile: UserProfile) => {
    onUpdated(profile);
    onClose();
  };
  return <PhoneChangePage role="rider" onChanged={finish} onBack={onClose} />;
}
