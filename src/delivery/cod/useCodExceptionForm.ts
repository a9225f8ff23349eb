import { useState } from 'react';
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
} from '../model/codExceptionDraft';
import { deliveryCodExceptionService } from '../store/codExceptionService';
import { deliveryFailureText, isDeliveryResultUncertain } from '../store/deliveryFailures';
import { captureAndUploadDeliveryEvidence } from './deliveryEvidence';
import { createLastingKey } from './lastingKey';

export const MOST_PHOTOS = 5;

const UNCLEAR = 'Chưa xác nhận kết quả. Tải lại báo cáo trước khi gửi lại.';

const reportKey = createLastingKey('delivery_cod_report_key_v1');

/** The id of a new photo, or the report has arrived. */
type Result = { photoId: string } | 'sent';

/** A report about an order's money, while it is written and sent. `onChanged` reads again what the order's page shows. */
export function useCodExceptionForm(orderId: string, onChanged: () => Promise<unknown>) {
  const begin = useFocusedRequestScope(orderId);
  const [draft, setDraft] = useState(blankCodExceptionDraft);
  const [hasTriedToSend, setTriedToSend] = useState(false);
  const [error, setError] = useState('');
  const errors = codExceptionFieldErrors(draft);

  const change = (fields: Partial<CodExceptionDraft>) => setDraft((entered) => ({ ...entered, ...fields }));
  const showChanges = (failure: string) =>
    onChanged().catch((reason) => setError(deliveryFailureText(reason, failure) ?? ''));

  const action = useLastingAction<'send' | 'photo', Result>({
    failure: (reason) => deliveryFailureText(reason, UNCLEAR),
    onDone(result) {
      if (result !== 'sent') {
        setDraft((entered) => withPhoto(entered, result.photoId));
        return void showChanges('Đã lưu chứng từ. Chưa tải lại được.');
      }
      setDraft(blankCodExceptionDraft());
      setTriedToSend(false);
      showAlert('Đã gửi báo cáo');
      void showChanges('Đã gửi báo cáo. Chưa tải lại được.');
    },
    onFailed(reason) {
      setError(deliveryFailureText(reason, UNCLEAR) ?? '');
      if (isDeliveryResultUncertain(reason)) onChanged().catch(() => {}); // the page tells of it
    },
  });

  const start = (kind: 'send' | 'photo', task: () => Promise<Result | null>) => {
    setError('');
    void action.run(kind, task);
  };
  const mayStart = () => Boolean(begin()) && !action.isRunning();

  return {
    draft,
    change,
    /** Once the user has tried to send them. */
    errors: hasTriedToSend ? errors : {},
    error,
    busy: action.busy,

    send() {
      if (!mayStart()) return;
      setTriedToSend(true);
      const message = formValidationMessage(errors);
      if (message) return showAlert('Kiểm tra báo cáo COD', message);
      start('send', async () => {
        const key = await reportKey.keyFor({ orderId, ...codExceptionInput(draft, '') });
        await lastingRequest(() => deliveryCodExceptionService.report(orderId, codExceptionInput(draft, key)));
        reportKey.clear();
        return 'sent';
      });
    },

    takePhoto() {
      if (!mayStart()) return;
      start('photo', async () => {
        const photo = await captureAndUploadDeliveryEvidence(orderId, 'INCIDENT', captureApiAuthSession());
        return photo && { photoId: photo.id };
      });
    },
  };
}

function withPhoto(draft: CodExceptionDraft, id: string): CodExceptionDraft {
  return { ...draft, evidenceIds: [...new Set([...draft.evidenceIds, id])].slice(0, MOST_PHOTOS) };
}
