import { useEffect, useRef, useState } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { retryReadsNow } from '@/core/api/transientRetry';
import { lastingRequest } from '@/core/network/lastingRequest';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useLastingAction } from '@/core/screen/useLastingAction';
import { useAuthStore } from '@/core/session/authStore';
import { resolveWithin } from '@/platform/resolveWithin';
import { useLatest } from '@/platform/useLatest';
import type { CodStepKind } from '../model/codRecords';
import { codCanConfirmPending, codLatestCorrection } from '../model/codRules';
import { isCodProof } from '../model/codStepInput';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryCodService } from '../store/codService';
import {
  DeliveryRefusal,
  deliveryFailureText,
  isDeliveryResultUncertain,
  textAboutOrder,
} from '../store/deliveryFailures';
import { deliveryService } from '../store/deliveryService';
import { useDeliveryEvidence, useIsEvidenceUploading, useUnsentEvidence } from './deliveryEvidence';
import { createLastingKey } from './lastingKey';
import { useAmountCorrection } from './useAmountCorrection';

/** What the page of an order passes to the components that change its money. */
export interface CodOrderAccess {
  order: DeliveryOrder;
  /** Called with a newer order from the server. */
  onOrder(order: DeliveryOrder): void;
  /** Reads the order again. */
  refresh(): unknown;
}

/** The driver's actions. The kind of a step means that this step is being prepared. */
export type CodAction = CodStepKind | 'photo' | 'confirm' | 'cancel' | 'reload';

/** A photo, and the step that it is to prove. */
interface Proof {
  /** Null if that step is over. */
  stepId: string | null;
  id: string;
}

interface Failure {
  of: CodAction;
  text: string;
  /** The step may have been carried out nevertheless. */
  isUnclear: boolean;
  /** Whether the failure is outdated once the page has this order, for example because the step was carried out. */
  isOutdatedBy(order: DeliveryOrder): boolean;
}
const never = () => false;

/** How long a failure waits for the order to be read again: it may show that the step was carried out. */
const ORDER_LIMIT_MS = 2_000;

const UNCLEAR = 'Chưa xác định kết quả thao tác tiền. Tải lại để đối chiếu; không trao tiền lần nữa.';
const ORDER_CHANGED = 'Đơn đã cập nhật. Kiểm tra lại bước tiền.';
const NOT_THE_DRIVERS = 'Khoản này đang chờ vận hành đối chiếu.';
const NO_PROOF = 'Chụp chứng từ cho đúng lần trao tiền trước.';

const preparationKey = createLastingKey('delivery_cod_step_key_v1');

/**
 * The driver's steps with money: each is prepared, proved by a photo, then confirmed or cancelled. An action goes on
 * while the camera or another app is open, and its result is shown when the driver is back.
 */
export function useDeliveryCodMoney({ order, onOrder, refresh }: CodOrderAccess) {
  const beginOnScreen = useFocusedRequestScope(order.id);
  const driverId = useAuthStore(({ role, profile }) => (role === 'driver' ? profile?.id : null));
  const latest = useLatest(order);
  const [proof, setProof] = useState<Proof | null>(null);
  const [failure, setFailure] = useState<Failure | null>(null);
  const isDone = useRef<Failure['isOutdatedBy']>(never);

  const correction = useAmountCorrection(order);
  const shownFailure = correction.text || failure?.isOutdatedBy(order) ? null : failure;
  const pending = order.cod?.pending ?? null;
  const canConfirm = codCanConfirmPending(pending, driverId);
  const hasProof = pending !== null && proof?.stepId === pending.id;
  const purpose = { orderId: order.id, stepId: pending?.id };
  const unsentPhoto = useUnsentEvidence(purpose);
  const isPhotoUploading = useIsEvidenceUploading(purpose);

  const action = useLastingAction<CodAction, DeliveryOrder | Proof>({
    failure: (error) => textAboutOrder(order.id, failureText(error)),
    onDone(result) {
      if ('version' in result) return onOrder(result);
      setProof(result);
      refresh(); // so that the order shows the photo
    },
    onFailed(error, of) {
      const text = failureText(error);
      const isUnclear = isDeliveryResultUncertain(error);
      if (text) setFailure({ of, text, isUnclear, isOutdatedBy: isUnclear ? isDone.current : never });
    },
  });

  // When the driver leaves the screen, its failure and its chosen photo are dropped.
  useEffect(() => {
    if (!beginOnScreen()) return;
    return () => {
      setFailure(null);
      setProof(null);
    };
  }, [beginOnScreen]);

  /**
   * Starts an action, usually from a dialog. If the order has changed since the dialog was opened, nothing is sent.
   * `isDoneIn` tells whether an order that is read later shows the step as done.
   */
  const start = (
    kind: CodAction,
    step: () => Promise<DeliveryOrder | Proof | null>,
    isDoneIn: Failure['isOutdatedBy'] = never,
  ) => {
    if (!beginOnScreen() || action.isRunning()) return;
    const isOutdated = !isSameState(order, latest.current);
    correction.forget();
    setFailure(isOutdated ? { of: kind, text: ORDER_CHANGED, isUnclear: false, isOutdatedBy: never } : null);
    if (isOutdated) return void refresh();
    isDone.current = isDoneIn;
    void action.run(kind, async () => {
      try {
        return await step();
      } catch (failure) {
        await resolveWithin(Promise.resolve(refresh()), ORDER_LIMIT_MS, null);
        if (beginOnScreen() || !isDeliveryResultUncertain(failure)) throw failure;
        // The driver has left the page, which would have shown the outcome: find it out here. A step that an operator has
        // settled with another amount does not count as done, because the driver must be told.
        const newer = await deliveryService.read(order.id).catch(() => null);
        if (newer && isDoneIn(newer) && !codLatestCorrection(newer)) return newer;
        throw failure;
      }
    });
  };

  const photos = useDeliveryEvidence(`delivery-money:${order.id}`, (_, storePhoto, isUploading) => {
    if (!storePhoto) return;
    // An earlier visit has started this upload. It may take a minute, so the driver need not wait for it.
    if (isUploading) return void storePhoto().then(refresh, () => {});
    void action.run('photo', async () => {
      const photo = await storePhoto();
      const step = latest.current.cod?.pending;
      return photo && { stepId: step && isCodProof(photo, step) ? step.id : null, id: photo.id };
    });
  });

  const isPendingOver = ({ cod }: DeliveryOrder) => cod?.pending?.id !== pending?.id;

  return {
    /** The running action, or null. */
    busy: action.busy,
    error: correction.text || (shownFailure?.text ?? ''),
    /** The action that has failed. Undefined if `error` is about a correction. */
    failed: shownFailure?.of,
    /** The outcome of a step is unknown: the driver must read the order again before more money changes hands. */
    isUnclear: shownFailure?.isUnclear ?? false,
    /** The pending step is this driver's own, and has not expired. */
    canConfirm,
    hasProof,
    /** The photo that the driver has chosen as the proof. */
    proofId: hasProof ? proof?.id : undefined,
    /** A photo of the pending step whose upload has failed. */
    unsentPhoto,
    /** An earlier visit is still uploading a photo of the pending step. The driver need not wait for it. */
    isPhotoUploading: isPhotoUploading && action.busy !== 'photo',

    prepare: (kind: CodStepKind, amountVnd: number, exception: boolean, reason: string) =>
      start(
        kind,
        async () => {
          const request = {
            kind,
            amountVnd,
            exception,
            reason: reason.trim(),
            expectedVersion: order.version,
            expectedCodVersion: moneyVersion(order),
            ...(order.runVersion !== null && { expectedRunVersion: order.runVersion }),
          };
          const key = await preparationKey.keyFor({ id: order.id, ...request });
          const prepared = await lastingRequest(() => deliveryCodService.prepare(order.id, { ...request, key }));
          preparationKey.clear();
          return prepared.order;
        },
        isPrepared,
      ),

    /** Reads the order again. Once a newer copy is shown, the failure disappears. */
    reload() {
      if (!beginOnScreen()) return;
      void action.run('reload', async () => {
        setFailure((failed) => failed && { ...failed, isOutdatedBy: (shown) => shown !== order });
        retryReadsNow();
        await resolveWithin(Promise.resolve(refresh()), ORDER_LIMIT_MS, null);
        return null;
      });
    },

    /** Uploads the photo `taken` for the pending step, or takes one first if that is null. */
    attach: (taken: string | null) =>
      start('photo', async () => {
        if (!pending) return null;
        const isSameSession = captureApiAuthSession();
        const isStillPending = () => latest.current.cod?.pending?.id === pending.id;
        const isWanted = () => isSameSession() && isStillPending();
        const purpose = { orderId: order.id, kind: pending.kind, stepId: pending.id };
        const photo = await photos.store(purpose, {}, isWanted, taken);
        if (isSameSession() && !isStillPending()) throw new DeliveryRefusal(ORDER_CHANGED);
        return photo && { stepId: pending.id, id: photo.id };
      }),

    /** Chooses a stored photo as the proof. */
    chooseProof(evidenceId: string) {
      const { cod } = latest.current;
      const photo = cod?.evidence.find(({ id }) => id === evidenceId);
      if (!beginOnScreen() || !photo || !cod?.pending || cod.pending.id !== pending?.id) return;
      if (isCodProof(photo, cod.pending)) setProof({ stepId: cod.pending.id, id: evidenceId });
    },

    /** Records that the money has changed hands. */
    confirm: () =>
      start(
        'confirm',
        async () => {
          if (!pending || !codCanConfirmPending(pending, driverId)) throw new DeliveryRefusal(NOT_THE_DRIVERS);
          if (!proof || !hasProof) throw new DeliveryRefusal(NO_PROOF);
          return lastingRequest(() => deliveryCodService.confirm(order.id, pending.id, proof.id));
        },
        isPendingOver,
      ),

    /** Records that no money has changed hands, which ends the step. */
    cancel: (reason: string) =>
      start(
        'cancel',
        async () => {
          if (!pending) return null;
          if (!codCanConfirmPending(pending, driverId)) throw new DeliveryRefusal(NOT_THE_DRIVERS);
          return lastingRequest(() => deliveryCodService.cancelIntent(order.id, pending.id, reason.trim()));
        },
        isPendingOver,
      ),
  };
}

export type DeliveryCodMoney = ReturnType<typeof useDeliveryCodMoney>;

/**
 * If the step may have been carried out, the driver reads that the outcome is unknown, never a server text such as "try
 * again".
 */
function failureText(error: unknown): string | null {
  const text = deliveryFailureText(error, UNCLEAR);
  return text && isDeliveryResultUncertain(error) ? UNCLEAR : text;
}

const isPrepared = ({ cod }: DeliveryOrder) => Boolean(cod?.pending);

const moneyVersion = ({ cod }: DeliveryOrder) => cod?.version ?? 0;

const isSameState = (order: DeliveryOrder, other: DeliveryOrder) =>
  order.version === other.version &&
  order.runVersion === other.runVersion &&
  moneyVersion(order) === moneyVersion(other) &&
  order.cod?.pending?.id === other.cod?.pending?.id;
