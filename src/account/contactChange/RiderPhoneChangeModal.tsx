import { useEffect } from 'react';
import { getContactFieldFlow } from '../contact/contactFields';
import { PhoneChangePage } from './PhoneChangePage';

interface RiderPhoneChangeModalProps {
  /** The digits after "+84" that the rider has already entered. */
  typed: string;
  onClose: () => void;
}

/** Changes the number of a rider whose account turned out to have one already. */
export function RiderPhoneChangeModal({ typed, onClose }: RiderPhoneChangeModalProps) {
  useEffect(() => {
    const flow = getContactFieldFlow('rider', 'phone');
    if (typed) void flow.load().then(() => flow.updateDraft(typed));
  }, [typed]);
  return <PhoneChangePage role="rider" onBack={onClose} />;
}
