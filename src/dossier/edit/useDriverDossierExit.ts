import { StackActions, useNavigation, usePreventRemove, useRoute } from '@react-navigation/native';
import type { RefObject } from 'react';
import { showAlert } from '@/platform/alert';

/**
 * Asks before unsent entries are dropped, and keeps the form open while it is busy. `isSubmitted` allows leaving after
 * a send. It is a ref, because the driver leaves before the next render.
 */
export function useDriverDossierExit(isSubmitted: RefObject<boolean>, isDirty: boolean, isBusy: boolean): void {
  const navigation = useNavigation();
  const { name, params } = useRoute();

  usePreventRemove(isDirty || isBusy, ({ data: { action } }) => {
    const leave = () => navigation.dispatch(action);
    const isInFront = navigation.isFocused();
    if (isSubmitted.current) return leave();
    // A ride may have opened above the form. Then the driver can leave, and the send goes on.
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
