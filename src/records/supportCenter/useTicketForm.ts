/*
 * Holds the form for a question about one ride and takes it to the support service. Fields live in
 * module-level drafts by ride id, and the chosen issue is derived from them at each render.
 * Sending goes through `sending.alone`, the check in `whatIsMissing` and then `sendTicket`;
 * choosing a photo runs beside it in a scope of its own and holds sending back until the photo is
 * ready.
 */
import { useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { runNetworkAction } from '@/core/network/networkAction';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useCameraDraft } from '@/core/screen/useCameraDraft';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { formatRideCode } from '@/rides/record/rideCode';
import { createDrafts } from '../support/drafts';
import { supportFormErrorMessage, validateSupportForm } from '../support/supportForm';
import { findTripSupportIssue, type SupportIssue } from '../support/supportIssues';
import type { SupportTicket } from '../support/supportRecords';
import { supportService } from '../support/supportService';
import { pickCompressedSupportImage } from './pickCompressedSupportImage';
import { useQuestionSending } from './useQuestionSending';

interface TicketDraft {
  category: string | null;
  issueKey: string;
  description: string;
  /** Local address. */
  photo: string | null;
}

const drafts = createDrafts<TicketDraft>({ category: null, issueKey: '', description: '', photo: null });

/** A question about one ride: its fields, their check, and the way to the support team. */
export function useTicketForm(rideId: string, role: UserRole, onSent: (ticket: SupportTicket) => void) {
  const begin = useFocusedRequestScope(rideId);
  const sending = useQuestionSending(rideId, onSent);
  const draft = drafts.useDraft(rideId);
  const [attempted, setAttempted] = useState(false);
  const [preparingPhoto, setPreparingPhoto] = useState(false); // a ticket that is sent now would have no photo
  // Derived rather than stored, so it follows each change of category or issue key. It is null
  // while no issue matches.
  const issue = findTripSupportIssue(role, draft.category, draft.issueKey);
  const change = (fields: Partial<TicketDraft>) => drafts.change(rideId, fields);

  const send = () =>
    sending.alone(async (isCurrent) => {
      // Stops before `attempted` is set, so a press during photo preparation marks no fields and
      // shows no alert.
      if (preparingPhoto) return;
      setAttempted(true);
      const problem = whatIsMissing(draft, issue);
      if (problem) {
        await showQueuedAlert('Kiểm tra thông tin', problem, { isCurrent });
        return;
      }
      try {
        const what = `yêu cầu hỗ trợ chuyến ${formatRideCode(rideId)}`;
        // `whatIsMissing` has already turned away a draft without an issue, so the empty label
        // only satisfies the type.
        await sending.send(isCurrent, what, () => sendTicket(rideId, draft, issue?.label ?? ''));
        if (isCurrent()) setAttempted(false);
      } catch (error) {
        const text = extractFormError(error, 'Vui lòng thử lại.');
        // The alert is awaited within `alone`, so the phase stays 'notice', and the form locked,
        // until this promise settles.
        if (text && isCurrent()) await showQueuedAlert('Chưa gửi được', text, { isCurrent });
      }
    });

  // The phone may close the app while the photo library is open.
  const subject = useCameraDraft<TicketDraft>(`trip-question:${rideId}`, (kept) =>
    change({ ...kept, photo: kept.photo || null }),
  );
  const choosePhoto = async () => {
    const isCurrent = begin();
    if (!isCurrent) return;
    try {
      const photo = await pickCompressedSupportImage({ subject, entries: draft }, () => setPreparingPhoto(true));
      if (photo && isCurrent()) change({ photo });
    } catch {
      if (isCurrent()) void showQueuedAlert('Không chọn được ảnh', 'Vui lòng thử lại.', { isCurrent });
    }
    // Done without asking `isCurrent`, and after a cancelled or failed choice too. A flag left at
    // true would block `send` from then on.
    setPreparingPhoto(false);
  };

  const { phase } = sending;
  return { ...draft, issue, attempted, phase, preparingPhoto, locked: phase !== 'idle', change, send, choosePhoto };
}

export type TicketFormState = ReturnType<typeof useTicketForm>;

/**
 * Returns the first problem only, in the order category, issue, description. With no category and
 * an empty description, the user is asked for the category first. Null means that the form can be
 * sent.
 */
function whatIsMissing({ category, description }: TicketDraft, issue: SupportIssue | null): string | null {
  if (!category) return 'Chọn nhóm vấn đề cần hỗ trợ.';
  if (!issue) return 'Chọn lý do cần hỗ trợ.';
  const error = validateSupportForm({ category, subject: issue.label, description });
  return error && supportFormErrorMessage(error).message;
}

/**
 * Not aborted when the user leaves the page or the app, because an aborted request may have arrived, and they would not
 * know.
 */
async function sendTicket(rideId: string, draft: TicketDraft, subject: string): Promise<SupportTicket> {
  // Nothing else holds this controller, so nothing can abort the signal. It is there because both
  // calls below take one.
  const { signal } = new AbortController();
  const { category, description, photo } = draft;
  const form = { category: category ?? '', subject: subject.trim(), description: description.trim(), rideId };
  const ticket = await runNetworkAction(signal, () => supportService.createForRide(form, photo, signal));
  // Reached only after the request has succeeded; a failure throws before it and leaves the draft
  // for another try.
  drafts.arrived(rideId, draft);
  return ticket;
}
