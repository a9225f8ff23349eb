import { useCallback, useEffect, useRef, useState } from 'react';
import { type RequestScope, useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useLatest } from '@/platform/useLatest';
import type { SupportTicket } from '../support/supportRecords';
import { tellWhoLeft } from '../support/tellWhoLeft';
import { createUnderWay } from '../support/underWay';

const questions = createUnderWay<SupportTicket>();

/**
 * Brings what the user asks about one ride or parcel to the support team. It arrives wherever they are by then, and whoever
 * comes back sees it arrive.
 */
export function useQuestionSending(subject: string, onArrived: (ticket: SupportTicket) => void) {
  const begin = useFocusedRequestScope(subject);
  const [phase, setPhase] = useState<'idle' | 'sending' | 'notice'>('idle');
  const running = useRef<object>(null);
  const show = useLatest(onArrived);

  /** A press meanwhile does nothing. */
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
    if (sentBefore) void alone((isCurrent) => follow(sentBefore, isCurrent).catch(() => {})); // an alert tells of the failure
  }, [alone, follow, subject]);

  return {
    phase,
    alone,
    /** Within `alone`. `what` names the question to those who have left when it fails. */
    async send(isCurrent: RequestScope, what: string, request: () => Promise<SupportTicket>) {
      try {
        const sent = questions.send(subject, () => tellWhoLeft(isCurrent, what, request));
        await follow(sent, isCurrent);
      } catch (error) {
        if (isCurrent()) setPhase('notice');
        throw error;
      }
    },
  };
}
