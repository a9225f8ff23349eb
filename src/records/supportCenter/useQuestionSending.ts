import { useCallback, useEffect, useRef, useState } from 'react';
import { type RequestScope, useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useLatest } from '@/platform/useLatest';
import { alertAfterLeaving } from '../support/alertAfterLeaving';
import { createPendingRequests } from '../support/pendingRequests';
import type { SupportTicket } from '../support/supportRecords';

const questions = createPendingRequests<SupportTicket>();

/**
 * Sends the user's questions about one ride or parcel to the support team. That goes on when they leave the page; when
 * they come back, they see the question arrive.
 */
export function useQuestionSending(subject: string, onArrived: (ticket: SupportTicket) => void) {
  const begin = useFocusedRequestScope(subject);
  const [phase, setPhase] = useState<'idle' | 'sending' | 'notice'>('idle');
  const running = useRef<object>(null);
  const show = useLatest(onArrived);

  /** Runs a task. Until it has ended, other presses do nothing. */
  const alone = useCallback(
    async (task: (isCurrent: RequestScope) => Promise<void>) => {
      const isCurrent = begin();
      if (!isCurrent || running.current) return;
      const run = {};
      running.current = run;
      await task(isCurrent);
      if (running.current !== run) return;
      running.current = null;
      setPhase('idle');
    },
    [begin],
  );

  const follow = useCallback(
    async (sent: Promise<SupportTicket>, isCurrent: RequestScope) => {
      setPhase('sending');
      const ticket = await sent;
      if (isCurrent()) show.current(ticket);
    },
    [show],
  );

  useEffect(() => {
    running.current = null;
    setPhase('idle');
    const sentBefore = questions.of(subject);
    // A failure is ignored here, because `alertAfterLeaving` tells the user.
    if (sentBefore) void alone((isCurrent) => follow(sentBefore, isCurrent).catch(() => {}));
  }, [alone, follow, subject]);

  return {
    phase,
    alone,
    /** To be called within `alone`. `what` names the question in the alert for a user who has left the page. */
    async send(isCurrent: RequestScope, what: string, request: () => Promise<SupportTicket>) {
      try {
        const sent = questions.send(subject, () => alertAfterLeaving(isCurrent, what, request));
        await follow(sent, isCurrent);
      } catch (error) {
        if (isCurrent()) setPhase('notice');
        throw error;
      }
    },
  };
}
