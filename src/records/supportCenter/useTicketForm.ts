import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { runNetworkAction } from '@/core/network/networkAction';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { type RequestScope, useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useLatest } from '@/platform/useLatest';
import { formatRideCode } from '@/rides/record/rideCode';
import { createDrafts } from '../support/drafts';
import { supportFormErrorMessage, validateSupportForm } from '../support/supportForm';
import { findTripSupportIssue, type SupportIssue } from '../support/supportIssues';
import type { SupportTicket } from '../support/supportRecords';
import { supportService } from '../support/supportService';
import { tellWhoLeft } from '../support/tellWhoLeft';
import { createUnderWay } from '../support/underWay';
import { pickCompressedSupportImage } from './pickCompressedSupportImage';

interface TicketDraft {
  category: string | null;
  issueKey: string;
  description: string;
  /** Local address. */
  photo: string | null;
}

const drafts = createDrafts<TicketDraft>({ category: null, issueKey: '', description: '', photo: null });
const questions = createUnderWay<SupportTicket>();

/** A question about one ride: its fields, their check, and the way to the support team. */
export function useTicketForm(rideId: string, role: UserRole, onSent: (ticket: SupportTicket) => void) {
  const begin = useFocusedRequestScope(rideId);
  const draft = drafts.useDraft(rideId);
  const [attempted, setAttempted] = useState(false);
  const [phase, setPhase] = useState<'idle' | 'sending' | 'notice'>('idle');
  const [preparingPhoto, setPreparingPhoto] = useState(false); // a ticket that left now would lack it
  const running = useRef<object>(null);
  const showTicket = useLatest(onSent);
  const issue = findTripSupportIssue(role, draft.category, draft.issueKey);
  const change = (fields: Partial<TicketDraft>) => drafts.change(rideId, fields);

  const followSentBefore = useEffectEvent(async (sent: Promise<SupportTicket>, isCurrent: RequestScope) => {
    const run = {};
    running.current = run;
    setPhase('sending');
    const ticket = await sent.catch(() => null); // an alert tells of the failure
    if (ticket && isCurrent()) showTicket.current(ticket);
    if (running.current !== run) return;
    running.current = null;
    setPhase('idle');
  });

  useEffect(() => {
    running.current = null;
    setPhase('idle');
    const isCurrent = begin();
    const sent = questions.of(rideId);
    if (sent && isCurrent) void followSentBefore(sent, isCurrent);
  }, [begin, rideId]);

  const send = async () => {
    const isCurrent = begin();
    if (!isCurrent || running.current || preparingPhoto) return;
    const run = {};
    running.current = run;
    setAttempted(true);
    const problem = whatIsMissing(draft, issue);
    if (problem) {
      await showQueuedAlert('Kiểm tra thông tin', problem, { isCurrent });
    } else {
      setPhase('sending');
      try {
        const what = `yêu cầu hỗ trợ chuyến ${formatRideCode(rideId)}`;
        const ticket = await questions.send(rideId, () =>
          tellWhoLeft(isCurrent, what, () => sendTicket(rideId, draft, issue?.label ?? '')),
        );
        if (isCurrent()) {
          setAttempted(false);
          showTicket.current(ticket);
        }
      } catch (error) {
        const text = extractFormError(error, 'Vui lòng thử lại.');
        if (text && isCurrent()) {
          setPhase('notice');
          await showQueuedAlert('Chưa gửi được', text, { isCurrent });
        }
      }
    }
    if (running.current !== run) return;
    running.current = null;
    setPhase('idle');
  };

  const choosePhoto = async () => {
    const isCurrent = begin();
    if (!isCurrent) return;
    try {
      const photo = await pickCompressedSupportImage(() => setPreparingPhoto(true));
      if (photo && isCurrent()) change({ photo });
    } catch {
      if (isCurrent()) void showQueuedAlert('Không chọn được ảnh', 'Vui lòng thử lại.', { isCurrent });
    }
    setPreparingPhoto(false);
  };

  return { ...draft, issue, attempted, phase, preparingPhoto, locked: phase !== 'idle', change, send, choosePhoto };
}

export type TicketFormState = ReturnType<typeof useTicketForm>;

function whatIsMissing({ category, description }: TicketDraft, issue: SupportIssue | null): string | null {
  if (!category) return 'Chọn nhóm vấn đề cần hỗ trợ.';
  if (!issue) return 'Chọn lý do cần hỗ trợ.';
  const error = validateSupportForm({ category, subject: issue.label, description });
  return error && supportFormErrorMessage(error).message;
}

/** Goes on to its end, whatever the user looks at meanwhile: cut off, it might have arrived without a word. */
async function sendTicket(rideId: string, draft: TicketDraft, subject: string): Promise<SupportTicket> {
  const { signal } = new AbortController();
  const { category, description, photo } = draft;
  const form = { category: category ?? '', subject: subject.trim(), description: description.trim(), rideId };
  const ticket = await runNetworkAction(signal, () => supportService.createForRide(form, photo, signal));
  drafts.arrived(rideId, draft);
  return ticket;
}
