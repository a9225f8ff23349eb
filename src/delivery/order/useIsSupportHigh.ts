import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { focusedInput } from '@/ui/forms/focusedInput';
import type { CodExceptionFormState } from '../cod/useCodExceptionForm';
import type { DeliveryCommands } from './useDeliveryCommands';

/**
 * Whether the support section stands high on the page, as `isUrgent` asks for. While the user writes there, or is about to,
 * it does not move: they would lose the keyboard.
 */
export function useIsSupportHigh(
  isUrgent: boolean,
  { reason }: DeliveryCommands,
  report: CodExceptionFormState,
): boolean {
  const isWriting = useStore(report.entries, ({ isOpen }) => isOpen) || reason !== '';
  const [isHigh, setHigh] = useState(isUrgent);
  useEffect(() => {
    if (!isWriting && !focusedInput()) setHigh(isUrgent);
  }); // each time: the page does not hear when the focus goes
  return isHigh;
}
