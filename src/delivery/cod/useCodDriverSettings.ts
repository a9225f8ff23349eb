import { useState } from 'react';
import { sendConfirmed } from '@/core/api/sendConfirmed';
import { lastingRequest } from '@/core/network/lastingRequest';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useLastingAction } from '@/core/screen/useLastingAction';
import { showAlert } from '@/platform/alert';
import { useLatest } from '@/platform/useLatest';
import type { CodDriverState } from '../model/codRecords';
import { parseVndInput } from '../model/vndInput';
import { deliveryCodService } from '../store/codService';
import { deliveryFailureText } from '../store/deliveryFailures';
import { useDeliveryStore } from '../store/deliveryStore';

/** The form for a driver's cash. What the driver has entered is dropped when the values on the server change. */
export function useCodDriverSettings(state: CodDriverState) {
  const { eligible, enabled, cashBudgetVnd } = state;
  const begin = useFocusedRequestScope('delivery-cod-settings');
  const known = `${cashBudgetVnd} ${enabled}`;
  const asKnown = { known, budget: String(cashBudgetVnd), isWanted: enabled };
  const [lastEntered, setEntered] = useState(asKnown);
  const [error, setError] = useState('');
  const entered = lastEntered.known === known ? lastEntered : asKnown;
  const { budget, isWanted } = entered;
  // Drivers who may not take new orders can still correct the amount while money of theirs is reserved or outstanding.
  const mayEdit = eligible || state.reservedVnd > 0 || state.outstandingVnd > 0 || state.issueOpen;

  const snapshot = JSON.stringify([entered, eligible]);
  const latestSnapshot = useLatest(snapshot);

  const action = useLastingAction<'save', 'saved'>({
    failure: failureText,
    onDone: () => setError(''),
    onFailed: (reason) => setError(failureText(reason) ?? ''),
  });

  /** Called from the dialog. Sends nothing if the values have changed while it was open. */
  const send = () => {
    const amountVnd = parseVndInput(budget, true);
    if (!begin() || latestSnapshot.current !== snapshot || amountVnd === null) return;
    setError('');
    void action.run('save', () => save(eligible && isWanted, amountVnd));
  };

  return {
    budget,
    isWanted,
    mayEdit,
    error,
    isSaving: action.busy !== null,
    enterBudget: (digits: string) => setEntered({ ...entered, budget: digits }),
    want: (wanted: boolean) => setEntered({ ...entered, isWanted: wanted }),

    save() {
      if (!begin() || action.isRunning()) return;
      if (parseVndInput(budget, true) === null) {
        return showAlert('Kiểm tra số tiền', 'Nhập số nguyên tiền đồng hiện có, từ 0 đến 100.000.000.');
      }
      showAlert(
        'Xác nhận tiền mặt hiện có',
        'Chỉ khai số tiền bạn thực sự có để ứng; không cộng tiền đang chờ thu hồi.',
        {
          buttons: [
            { text: 'Kiểm tra lại', style: 'cancel' },
            { text: 'Lưu', onPress: send },
          ],
        },
      );
    },
  };
}

async function save(enabled: boolean, cashBudgetVnd: number): Promise<'saved'> {
  await sendConfirmed<unknown>(() => lastingRequest(() => deliveryCodService.setDriverState(enabled, cashBudgetVnd)), {
    async lookUp() {
      const state = await deliveryCodService.driverState();
      return state.enabled === enabled && state.cashBudgetVnd === cashBudgetVnd ? state : 'notDone';
    },
    unconfirmedText: NOT_SAVED,
  });
  await useDeliveryStore.getState().refresh('driver');
  return 'saved';
}

const NOT_SAVED = 'Chưa lưu được khả năng ứng COD.';

const failureText = (error: unknown) => deliveryFailureText(error, NOT_SAVED);
