import { useState } from 'react';
import { createStore, useStore } from 'zustand';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { lastingRequest } from '@/core/network/lastingRequest';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useLastingAction } from '@/core/screen/useLastingAction';
import { formValidationMessage } from '@/core/text/validators';
import { showAlert } from '@/platform/alert';
import {
  blankCodExceptionDraft,
  type CodExceptionDraft,
  codExceptionFieldErrors,
  codExceptionInput,
  MOST_PHOTOS,
} from '../model/codExceptionDraft';
import type { CodEvidence } from '../model/codRecords';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryCodExceptionService } from '../store/codExceptionService';
import { deliveryFailureText, isDeliveryResultUncertain, textAboutOrder } from '../store/deliveryFailures';
import { useDeliveryEvidence } from './deliveryEvidence';
import { createLastingKey } from './lastingKey';

const UNCLEAR = 'Chưa xác nhận kết quả. Tải lại báo cáo trước khi gửi lại.';

const reportKey = createLastingKey('delivery_cod_report_key_v1');

interface Entries {
  isOpen: boolean;
  /** The form was opened again after the phone had ended the app. */
  isResumed: boolean;
  draft: CodExceptionDraft;
  hasTriedToSend: boolean;
  error: string;
  /** Shown if the order cannot be read again after a report or photo was sent. `order` is the copy from before. */
  unread: { text: string; order: DeliveryOrder } | null;
  /** Counts the reports that were sent, including those without an answer. The list is read again after each. */
  sendings: number;
}

/** What the phone stores for the next visit, together with a photo. */
type KeptDraft = CodExceptionDraft & { isClosed?: boolean };

/** The id of an uploaded photo, or 'sent' for a report. */
type Result = { photoId: string } | 'sent';

/**
 * A report about an order's money, while it is written and sent. Its state belongs to the page, because the form itself
 * may be closed or move to another place on the page. `refresh` reads the order again; `readError` tells why it could
 * not be read.
 */
export function useCodExceptionForm(order: DeliveryOrder, readError: string, refresh: () => unknown) {
  const begin = useFocusedRequestScope(order.id);
  const [entries] = useState(() =>
    createStore<Entries>(() => ({
      isOpen: false,
      isResumed: false,
      draft: blankCodExceptionDraft(),
      hasTriedToSend: false,
      error: '',
      unread: null,
      sendings: 0,
    })),
  );
  const enter = entries.setState;
  const change = (fields: Partial<CodExceptionDraft>) => enter(({ draft }) => ({ draft: { ...draft, ...fields } }));
  const countSending = () => enter(({ sendings }) => ({ sendings: sendings + 1 }));

  const action = useLastingAction<'send' | 'photo', Result>({
    failure: (reason) => textAboutOrder(order.id, deliveryFailureText(reason, UNCLEAR)),
    onDone(result) {
      if (result === 'sent') {
        enter({
          draft: blankCodExceptionDraft(),
          hasTriedToSend: false,
          unread: { text: 'Đã gửi báo cáo. Chưa tải lại được.', order },
        });
        countSending();
        photos.forgetEntries();
        showAlert('Đã gửi báo cáo');
      } else {
        enter(({ draft }) => ({
          draft: withPhoto(withoutDeletedPhotos(draft, order), result.photoId),
          unread: { text: 'Đã lưu chứng từ. Chưa tải lại được.', order },
        }));
      }
      refresh();
    },
    onFailed(reason) {
      enter({ error: deliveryFailureText(reason, UNCLEAR) ?? '' });
      if (isDeliveryResultUncertain(reason)) countSending();
      refresh(); // a chosen photo may have been deleted
    },
  });

  const start = (kind: 'send' | 'photo', task: () => Promise<Result | null>) => {
    enter({ error: '', unread: null });
    void action.run(kind, task);
  };
  const mayStart = () => Boolean(begin()) && !action.isRunning();

  const storing = async (photo: Promise<CodEvidence | null>): Promise<Result | null> => {
    const stored = await photo;
    return stored && { photoId: stored.id };
  };
  const photos = useDeliveryEvidence<KeptDraft>(`delivery-report:${order.id}`, (kept, storePhoto) => {
    const { isClosed = false, ...draft } = kept;
    enter({ draft, isOpen: !isClosed, isResumed: !isClosed });
    if (storePhoto) start('photo', () => storing(storePhoto()));
  });

  return {
    entries,
    isOrderUnread: readError !== '',
    change,
    busy: action.busy,

    toggle() {
      const { isOpen, draft } = entries.getState();
      enter({ isOpen: !isOpen });
      void photos.leaveEntries({ ...draft, isClosed: isOpen }); // so that the next visit shows the form as it is now
    },

    send() {
      if (!mayStart()) return;
      enter({ hasTriedToSend: true });
      const draft = withoutDeletedPhotos(entries.getState().draft, order);
      const message = formValidationMessage(codExceptionFieldErrors(draft));
      if (message) return showAlert('Kiểm tra báo cáo COD', message);
      start('send', async () => {
        const key = await reportKey.keyFor({ orderId: order.id, ...codExceptionInput(draft, '') });
        await lastingRequest(() => deliveryCodExceptionService.report(order.id, codExceptionInput(draft, key)));
        reportKey.clear();
        return 'sent';
      });
    },

    /** Uploads the photo `taken`, or takes one first if that is null. */
    addPhoto(taken: string | null) {
      if (!mayStart()) return;
      const purpose = { orderId: order.id, kind: 'INCIDENT' } as const;
      const { draft } = entries.getState();
      start('photo', () => storing(photos.store(purpose, draft, captureApiAuthSession(), taken)));
    },
  };
}

export type CodExceptionFormState = ReturnType<typeof useCodExceptionForm>;

/** The entries of the form, with their errors. */
export function useCodExceptionEntries({ entries, isOrderUnread }: CodExceptionFormState, order: DeliveryOrder) {
  const { draft: entered, hasTriedToSend, error, unread } = useStore(entries);
  const draft = withoutDeletedPhotos(entered, order);
  return {
    draft,
    errors: hasTriedToSend ? codExceptionFieldErrors(draft) : {},
    error: error || (isOrderUnread && unread?.order === order ? unread.text : ''),
  };
}

function withPhoto(draft: CodExceptionDraft, id: string): CodExceptionDraft {
  return { ...draft, evidenceIds: [...new Set([...draft.evidenceIds, id])].slice(0, MOST_PHOTOS) };
}

/**
 * Without photos that were deleted since they were chosen: they cannot be sent, and the form does not list them, so the
 * user could not remove them.
 */
function withoutDeletedPhotos(draft: CodExceptionDraft, { cod }: DeliveryOrder): CodExceptionDraft {
  const isDeleted = (id: string) => cod?.evidence.some((photo) => photo.id === id && photo.redactedAt);
  return { ...draft, evidenceIds: draft.evidenceIds.filter((id) => !isDeleted(id)) };
}
