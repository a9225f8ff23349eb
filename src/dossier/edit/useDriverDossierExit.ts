import { StackActions, useNavigation, usePreventRemove, useRoute } from '@react-navigation/native';
import type { RefObject } from 'react';
import { showAlert } from '@/platform/alert';

/**
 * Asks before unsent entries are given up, and keeps the form open while it works. `isSubmitted` lets the way out after a
 * send pass: it is set before anything is drawn anew.
 */
export function useDriverDossierExit(isSubmitted: RefObject<boolean>, isDirty: boolean, isBusy: boolean): void {
  const navigation = useNavigation();
  const { name, params } = useRoute();

  usePreventRemove(isDirty || isBusy, ({ data: { action } }) => {
    const leave = () => navigation.dispatch(action);
    const isInFront = navigation.isFocused();
    if (isSubmitted.current) return leave();
    // A ride may have come in between: its driver is not held up, and what is being sent goes on.
    if (isBusy) return isInFront ? undefined : leave();

    const stay = () => {
      if (!isInFront) navigation.dispatch(StackActions.popTo(name, params));
    };
    const buttons = [
      { text: 'Tiếp tục chỉnh sửa', style: 'cancel', onPress: stay },
      { text: 'Bỏ thay đổi', style: 'destructive', onPress: leave },
    ] as const;
    showAlert('Bỏ thay đổi chưa gửi?', undefined, { buttons });
  });
}
