import type { UserProfile } from '@/core/session/sessionTypes';
import { PhoneChangePage } from './PhoneChangePage';

interface RiderPhoneChangeModalProps {
  /** What the rider has entered already: the digits behind "+84". */
  typed?: string;
  onUpdated: (profile: UserProfile) => void;
  onClose: () => void;
}

/** For a rider whose account has a number already: they move to another one. */
export function RiderPhoneChangeModal({ typed, onUpdated, onClose }: RiderPhoneChangeModalProps) {
  const finish = (profile: UserProfile) => {
    onUpdated(profile);
    onClose();
  };
  return <PhoneChangePage role="rider" typed={typed} onChanged={finish} onBack={onClose} />;
}
