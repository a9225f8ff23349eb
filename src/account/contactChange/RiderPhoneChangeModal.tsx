import { useEffect } from 'react';
import { getContactFieldFlow } from '../contact/contactFields';
import { PhoneChangePage } from './PhoneChangePage';

interface RiderPhoneChangeModalProps {
  /** What the rider has entered already: the digits behind "+84". */
  typed: string;
  onClose: () => void;
}

/** For a rider whose account has a number already: they move to another one. */
export function RiderPhoneChangeModal({ typed, onClose }: RiderPhoneChangeModalProps) {
  useEffect(() => {
    const flow = getContactFieldFlow('rider', 'phone');
    if (typed) void flow.load().then(() => flow.updateDraft(typed));
  }, [typed]);
  return <PhoneChangePage role="rider" onBack={onClose} />;
}
