import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { useAuthAction } from '@/core/screen/useAuthAction';
import { useScreenVisible } from '@/core/screen/useScreenVisible';
import { type ContactKind, contactVerificationService } from '../contact/contactVerificationService';

const RELOAD_MS = 5_000;

/**
 * Reads the open or refused change of the account every few seconds. `request` is undefined until it was read, and null
 * if there is none.
 */
export function useRefusedChange(role: UserRole, kind: ContactKind, onAcknowledged: () => void) {
  const action = useAuthAction(`${kind}:rejection`, useNavigation());
  const [request, setRequest] = useState<Awaited<ReturnType<typeof contactVerificationService.get>>>();
  const [error, setError] = useState<string | null>(null);

  const attempt = async <Value>(name: string, fallback: string, task: (signal: AbortSignal) => Promise<Value>) => {
    try {
      const done = await action.run(name, task);
      if (done) setError(null);
      return done;
    } catch (failure) {
      setError(extractFormError(failure, fallback));
      return null;
    }
  };
  const read = async (name: 'load' | 'status') => {
    const found = await attempt(name, 'Chưa tải được yêu cầu xác minh.', (signal) =>
      contactVerificationService.get(role, kind, signal),
    );
    if (found) setRequest(found.value);
  };

  const readAgain = useEffectEvent(() => void read(request === undefined ? 'load' : 'status'));
  const isSeen = useScreenVisible();
  useEffect(() => {
    if (!isSeen) return;
    readAgain();
    const timer = setInterval(readAgain, RELOAD_MS);
    return () => clearInterval(timer);
  }, [isSeen]);

  return {
    request,
    error,
    busy: action.loading && action.busy !== 'status',
    load: () => void read('load'),
    async acknowledge() {
      if (!request) return;
      if (action.busy === 'status') action.cancel(); // a press does not wait for a reload
      const done = await attempt('acknowledge', 'Chưa xác nhận được thông báo.', (signal) =>
        contactVerificationService.acknowledge(role, kind, request.requestId, signal),
      );
      if (done) onAcknowledged();
    },
  };
}
