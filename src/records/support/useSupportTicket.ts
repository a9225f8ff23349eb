import { useCallback, useEffect, useRef, useState } from 'react';
import { fieldsOf } from '@/core/api/answerFields';
import { extractApiError, extractFormError } from '@/core/api/apiErrors';
import { followSocket } from '@/core/api/followSocket';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { type RequestScope, useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { onAppState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';
import type { SupportMessage, SupportTicket } from './supportRecords';
import { supportService } from './supportService';
import { createUnderWay } from './underWay';

interface Load {
  abort: AbortController;
  /** It was asked for once more: one pass follows, however many asked. */
  queued: boolean;
  /** A failure needs no alert. */
  silent: boolean;
  completion: Promise<void>;
}

const answers = createUnderWay<SupportTicket | SupportMessage>();

const NOT_LOADED = 'Chưa tải được yêu cầu.';
const NOT_DONE = 'Chưa thực hiện được. Vui lòng thử lại.';

/**
 * One ticket, read at each visit of its page, at each return to the app and after each answer of the support team, and what
 * the user does with it, one thing at a time. `params` are those of the route: a notification that leads to the page in
 * front brings new ones, and is a new visit.
 */
export function useSupportTicket(params: { ticketId: string }) {
  const { ticketId } = params;
  const begin = useFocusedRequestScope(params);
  const [held, setTicket] = useState<SupportTicket | null>(null);
  const [loading, setLoading] = useState(true);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const runningLoad = useRef<Load>(null);
  const runningAction = useRef<object>(null);
  const newestAction = useRef<object>(null);
  const newest = useRef(0); // an alert about an older reading is not shown any more
  const ticket = held?.id === ticketId ? held : null;
  const shown = useLatest(ticket);

  const endLoad = useCallback(() => {
    runningLoad.current?.abort.abort();
    runningLoad.current = null;
  }, []);

  const refresh = useCallback(
    ({ silent = false } = {}): Promise<void> => {
      const isInScope = begin();
      if (!isInScope) return Promise.resolve();
      const running = runningLoad.current;
      if (running) {
        Object.assign(running, { queued: true, silent });
        newest.current += 1;
        return running.completion;
      }

      const load: Load = { abort: new AbortController(), queued: false, silent, completion: Promise.resolve() };
      const { signal } = load.abort;
      const isCurrent = () => !signal.aborted && isInScope();
      const readUntilSettled = async () => {
        let failure: unknown;
        let pass: number;
        do {
          load.queued = false;
          pass = ++newest.current;
          try {
            const read = await supportService.detail(ticketId, signal);
            if (!isCurrent()) return;
            failure = undefined;
            if (read.id === ticketId) setTicket(read);
            setError(null);
          } catch (reason) {
            if (!isCurrent()) return;
            failure = reason;
            setError(extractApiError(reason, NOT_LOADED));
          }
        } while (load.queued);
        const text = failure && !load.silent ? extractFormError(failure, NOT_LOADED) : null;
        const isNewest = () => isCurrent() && newest.current === pass;
        if (text) void showQueuedAlert('Chưa tải được yêu cầu', text, { isCurrent: isNewest });
        runningLoad.current = null;
        setLoading(false);
      };
      runningLoad.current = load;
      setLoading(true);
      load.completion = readUntilSettled();
      return load.completion;
    },
    [begin, ticketId],
  );

  /** Shows what becomes of something that was sent, and answers whether it is shown. */
  const follow = useCallback(
    async (sent: Promise<SupportTicket | SupportMessage>, isCurrent: RequestScope, silent = false) => {
      const action = {};
      newest.current += 1;
      newestAction.current = action;
      runningAction.current = action;
      setBusy(true);
      setError(null);
      try {
        const result = await sent;
        if (!isCurrent()) return false;
        const isTicket = 'status' in result;
        if (isTicket && result.id !== ticketId) return false;
        endLoad(); // its answer would be older
        if (isTicket) {
          setTicket(result);
          setLoading(false);
          return true;
        }
        setTicket((present) => present && withMessage(present, result));
        await refresh({ silent: true });
        return isCurrent();
      } catch (reason) {
        if (!isCurrent()) return false;
        setError(extractApiError(reason, NOT_DONE));
        const text = silent ? null : extractFormError(reason, NOT_DONE);
        const isNewest = () => isCurrent() && newestAction.current === action; // whatever was read since
        if (text) void showQueuedAlert('Chưa thực hiện được', text, { isCurrent: isNewest });
        return false;
      } finally {
        if (runningAction.current === action) {
          runningAction.current = null;
          setBusy(false);
        }
      }
    },
    [refresh, endLoad, ticketId],
  );

  useEffect(() => {
    const isCurrent = begin();
    if (!isCurrent) return;
    setTicket(null);
    setError(null);
    setBusy(false);
    void refresh();
    const sentBefore = answers.of(ticketId);
    if (sentBefore) void follow(sentBefore, isCurrent, true);
    const readAgain = () => void refresh({ silent: true });
    const stopWatchingApp = onAppState((app) => app === 'active' && readAgain());
    const onNotification = (event: unknown) =>
      fieldsOf(fieldsOf(event).data).supportTicketId === ticketId && readAgain();
    const stopFollowing = followSocket({ 'notification:new': onNotification }, readAgain);
    return () => {
      stopWatchingApp();
      stopFollowing();
      newest.current += 1;
      endLoad();
      runningAction.current = null;
    };
  }, [begin, refresh, follow, endLoad, ticketId]);

  /** Answers whether the result is shown. What was sent runs to its end, also while another app is in front. */
  const run = useCallback(
    async (send: (ticketId: string) => Promise<SupportTicket | SupportMessage>): Promise<boolean> => {
      const isCurrent = begin();
      if (!isCurrent || runningAction.current || !shown.current) return false;
      return follow(
        answers.send(ticketId, () => send(ticketId)),
        isCurrent,
      );
    },
    [begin, follow, shown, ticketId],
  );

  return { ticket, loading, busy, error, refresh, run };
}

/** An answered ticket is being looked at again, until the server says otherwise. */
function withMessage(ticket: SupportTicket, message: SupportMessage): SupportTicket {
  const messages = ticket.messages ?? [];
  const isKnown = messages.some(({ id }) => id === message.id);
  return isKnown ? ticket : { ...ticket, messages: [...messages, message], status: 'IN_PROGRESS' };
}
