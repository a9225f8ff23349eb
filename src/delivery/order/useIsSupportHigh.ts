import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { focusedInput } from '@/ui/forms/focusedInput';
import type { CodExceptionFormState } from '../cod/useCodExceptionForm';
import type { DeliveryCommands } from './useDeliveryCommands';

/**
 * Whether the support section is high on the page, as `isUrgent` asks for. It does not move while the user writes there
 * or has the focus in a field, because they would lose the keyboard.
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
  }); // after each render, because the page is not told when a field loses the focus
  return isHigh;
}
