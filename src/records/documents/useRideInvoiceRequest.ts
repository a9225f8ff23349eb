import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { extractApiError } from '@/core/api/apiErrors';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useVisit } from '@/core/screen/useVisit';
import { type FieldErrors, formValidationMessage } from '@/core/text/validators';
import { type InvoiceInput, invoiceInputErrors } from './invoiceInput';
import { type RideInvoiceRequest, requestInvoice, rideInvoiceService } from './rideInvoiceService';

const EMPTY_DRAFT: InvoiceInput = { taxCode: '', companyName: '', companyAddress: '', email: '' };

/** The invoice of one ride: whether it was requested, and the form that requests it. */
export function useRideInvoiceRequest(rideId: string) {
  const begin = useVisit(rideId); // a new reading also aborts what is being sent
  const [reading, setReading] = useState<'running' | 'done' | 'failed'>('running');
  const [request, setRequest] = useState<RideInvoiceRequest | null>(null);
  const [isOpen, setOpen] = useState(false);
  // Stays true while the dialog fades out: otherwise the form would appear again for a moment.
  const [isConfirmed, setConfirmed] = useState(false);
  const [draft, setDraft] = useState(EMPTY_DRAFT);
  const [errors, setErrors] = useState<FieldErrors>({});
  const [error, setError] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  const isActing = useRef(false); // while the input is refused in an alert, or sent

  const read = useCallback(async () => {
    const visit = begin();
    if (!visit) return;
    setReading('running');
    setError(null);
    try {
      const found = await rideInvoiceService.read(rideId, visit.signal);
      if (!visit.isCurrent()) return;
      setRequest(found);
      setReading('done');
    } catch (failure) {
      if (!visit.isCurrent()) return;
      setError(extractApiError(failure, 'Không tải được yêu cầu hóa đơn. Vui lòng thử lại.'));
      setReading('failed');
    }
  }, [begin, rideId]);
  useEffect(() => void read(), [read]);

  useFocusEffect(
    useCallback(
      () => () => {
        setOpen(false);
        setBusy(false);
      },
      [],
    ),
  );

  const mayAsk = reading === 'done' && !request;

  const send = async () => {
    const visit = mayAsk ? begin() : null;
    if (!visit) return;
    const { signal, isCurrent } = visit;
    const refused = invoiceInputErrors(draft);
    const message = formValidationMessage(refused);
    setErrors(refused);
    setError(null);
    if (message) return showQueuedAlert('Kiểm tra thông tin hóa đơn', message, { isCurrent });

    setBusy(true);
    const outcome = await requestInvoice(rideId, draft, signal);
    if (!isCurrent()) return;
    setBusy(false);
    if ('request' in outcome) setRequest(outcome.request);
    if (outcome.kind === 'taken') setReading('failed');
    setConfirmed(outcome.kind === 'accepted');
    setOpen(outcome.kind !== 'otherData' && outcome.kind !== 'taken');
    setError(outcome.kind === 'refused' ? outcome.message : ERROR_AFTER[outcome.kind]);
  };

  return {
    request,
    draft,
    errors,
    error,
    loading: reading === 'running',
    loaded: reading === 'done',
    busy,
    open: isOpen,
    success: isConfirmed,

    retry() {
      if (reading !== 'running') void read();
    },
    show() {
      if (!mayAsk || isActing.current) return;
      setError(null);
      setErrors({});
      setConfirmed(false);
      setOpen(true);
    },
    close() {
      if (!isActing.current) setOpen(false);
    },
    update(field: keyof InvoiceInput, text: string) {
      if (isActing.current) return;
      setDraft((before) => ({ ...before, [field]: text }));
      setErrors((before) => ({ ...before, [field]: undefined }));
      setError(null);
    },
    async submit() {
      if (isActing.current) return;
      isActing.current = true;
      await send().finally(() => {
        isActing.current = false;
      });
    },
  };
}

const ERROR_AFTER = {
  accepted: null,
  otherData: 'Chuyến này đã có yêu cầu hóa đơn với thông tin khác.',
  taken: 'Chuyến này đã có yêu cầu hóa đơn. Hãy tải lại để xem trạng thái.',
  unclear: 'Chưa xác nhận được yêu cầu hóa đơn. Bạn có thể thử gửi lại cùng thông tin.',
};
