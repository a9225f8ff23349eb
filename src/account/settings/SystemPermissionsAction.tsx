import { type ReactNode, useRef } from 'react';
import { showAlert } from '@/platform/alert';
import { openAppSettings } from '@/platform/links';

interface Props {
  render: (open: () => void) => ReactNode;
}

/** Leads to the app's page in the phone's settings. A second press while it opens does nothing. */
export function SystemPermissionsAction({ render }: Props) {
  const isOpening = useRef(false);
  const open = async () => {
    if (isOpening.current) return;
    isOpening.current = true;
    try {
      await openAppSettings();
    } catch {
      showAlert('Chưa mở được Cài đặt', 'Vui lòng thử lại.');
    } finally {
      isOpening.current = false;
    }
  };
  return render(open);
}
