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
import { useDeliveryEvidence, useIsEvidenceOnItsWay, useUnsentEvidence } from './deliveryEvidence';
import { createLastingKey } from './lastingKey';
import { useCorrection } from './useCorrection';

/** What the page of an order gives to whatever changes the order's money. */
export interface CodOrderAccess {
  order: DeliveryOrder;
  /** The server has answered a newer one. */
  onOrder(order: DeliveryOrder): void;
  /** Reads the order again. */
  refresh(): unknown;
}

/** What the driver can press. A step's kind: it is being prepared. */
export type CodAction = CodStepKind | 'photo' | 'confirm' | 'cancel' | 'reload';

/** A photo, and the step that it is to prove. */
interface Proof {
  /** Null: of a step that is over. */
  stepId: string | null;
  id: string;
}

interface Failure {
  of: CodAction;
  text: string;
  /** The money may be on its way all the same. */
  isUnclear: boolean;
  /** The order shows by now that it was done all the same. */
  isOutdatedBy(order: DeliveryOrder): boolean;
}
const never = () => false;

/** So long a failure waits for the order, which may know better. */
const ORDER_LIMIT_MS = 2_000;

const UNCLEAR = 'Chưa xác định kết quả thao tác tiền. Tải lại để đối chiếu; không trao tiền lần nữa.';
const ORDER_CHANGED = 'Đơn đã cập nhật. Kiểm tra lại bước tiền.';
const NOT_THE_DRIVERS = 'Khoản này đang chờ vận hành đối chiếu.';
const NO_PROOF = 'Chụp chứng từ cho đúng lần trao tiền trước.';

const preparationKey = createLastingKey('delivery_cod_step_key_v1');

/**
 * The driver's steps with money: prepared, proved by a photo, then confirmed or cancelled. What has begun goes on while the
 * camera or another app is in front, and the driver hears of it when they are back.
 */
export function useDeliveryCodMoney({ order, onOrder, refresh }: CodOrderAccess) {
  const beginOnScreen = useFocusedRequestScope(order.id);
  const driverId = useAuthStore(({ role, profile }) => (role === 'driver' ? profile?.id : null));
  const latest = useLatest(order);
  const [proof, setProof] = useState<Proof | null>(null);
  const [failure, setFailure] = useState<Failure | null>(null);
  const isDone = useRef<Failure['isOutdatedBy']>(never);

  const correction = useCorrection(order);
  const shownFailure = correction.text || failure?.isOutdatedBy(order) ? null : failure;
  const pending = order.cod?.pending ?? null;
  const canConfirm = codCanConfirmPending(pending, driverId);
  const hasProof = pending !== null && proof?.stepId === pending.id;
  const purpose = { orderId: order.id, stepId: pending?.id };
  const unsentPhoto = useUnsentEvidence(purpose);
  const isPhotoOnItsWay = useIsEvidenceOnItsWay(purpose);

  const action = useLastingAction<CodAction, DeliveryOrder | Proof>({
    failure: (error) => textAboutOrder(order.id, failureText(error)),
    onDone(result) {
      if ('version' in result) return onOrder(result);
      setProof(result);
      refresh(); // the order shows the photo then
    },
    onFailed(error, of) {
      const text = failureText(error);
      const isUnclear = isDeliveryResultUncertain(error);
      if (text) setFailure({ of, text, isUnclear, isOutdatedBy: isUnclear ? isDone.current : never });
    },
  });

  // The next visit of the screen begins without the failure and the photo of this one.
  useEffect(() => {
    if (!beginOnScreen()) return;
    return () => {
      setFailure(null);
      setProof(null);
    };
  }, [beginOnScreen]);

  /**
   * Comes from a dialog as a rule: the order may have changed since it was opened. `isDoneIn` tells by an order that was read
   * later whether the step was done.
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
        // Who has left has no page that would show how it went.
        const newer = await deliveryService.read(order.id).catch(() => null);
        if (newer && isDoneIn(newer) && !codLatestCorrection(newer)) return newer;
        throw failure;
      }
    });
  };

  const photos = useDeliveryEvidence(`delivery-money:${order.id}`, (_, storePhoto, isOnItsWay) => {
    if (!storePhoto) return;
    // It may take a minute, and its step may be over by now: the driver can go on.
    if (isOnItsWay) return void storePhoto().then(refresh, () => {});
    void action.run('photo', async () => {
      const photo = await storePhoto();
      const step = latest.current.cod?.pending;
      return photo && { stepId: step && isCodProof(photo, step) ? step.id : null, id: photo.id };
    });
  });

  const isPendingOver = ({ cod }: DeliveryOrder) => cod?.pending?.id !== pending?.id;

  return {
    /** What runs. */
    busy: action.busy,
    error: correction.text || (shownFailure?.text ?? ''),
    /** What has failed; nothing when the `error` tells of a correction. */
    failed: shownFailure?.of,
    /** The driver is to read the order again before more money changes hands. */
    isUnclear: shownFailure?.isUnclear ?? false,
    /** The pending step is this driver's own, and has not expired. */
    canConfirm,
    hasProof,
    /** The photo that is the proof. */
    proofId: hasProof ? proof?.id : undefined,
    /** A photo of the pending step that did not arrive. */
    unsentPhoto,
    /** An earlier visit of the order sends a photo of the pending step. Nothing has to wait for it. */
    isPhotoOnItsWay: isPhotoOnItsWay && action.busy !== 'photo',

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

    /** Reads the order again. What it says then stands in the place of the failure. */
    reload() {
      if (!beginOnScreen()) return;
      void action.run('reload', async () => {
        setFailure((failed) => failed && { ...failed, isOutdatedBy: (shown) => shown !== order });
        retryReadsNow();
        await resolveWithin(Promise.resolve(refresh()), ORDER_LIMIT_MS, null);
        return null;
      });
    },

    /** Takes a photo for the pending step, or sends the one that is `taken` already. */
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

    /** Takes a photo that is stored already. */
    chooseProof(evidenceId: string) {
      const { cod } = latest.current;
      const photo = cod?.evidence.find(({ id }) => id === evidenceId);
      if (!beginOnScreen() || !photo || !cod?.pending || cod.pending.id !== pending?.id) return;
      if (isCodProof(photo, cod.pending)) setProof({ stepId: cod.pending.id, id: evidenceId });
    },

    /** The money has changed hands. */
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

    /** No money has changed hands. */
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

/** Where money may be on its way, trouble of the server is no reason to "try again". */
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
