import { useIsFocused, usePreventRemove } from '@react-navigation/native';
import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import type { RiderRoutes } from '@/core/screen/routes';
import { DropoffChangeConfirmation } from './DropoffChangeConfirmation';
import { PickerConfirmStep } from './PickerConfirmStep';
import { PickerSearchStep } from './PickerSearchStep';
import { useNamedPoints } from './useNamedPoints';
import { type Picker, usePicker, usePickerState } from './usePicker';
import { usePickerCourse } from './usePickerCourse';
import { usePickerFocus } from './usePickerFocus';

type Props = NativeStackScreenProps<RiderRoutes, 'RiderLocationPicker'>;

/** Chooses the pickup, the stop and the drop-off of a new booking, or changes a point of the running ride. */
export function LocationPickerScreen({ route, navigation }: Props) {
  const picker = usePicker(route.params ?? {}, navigation);
  const course = usePickerCourse(picker);
  usePickerFocus(picker, course.position);
  useNamedPoints(picker);
  useBackToSearch(picker);
  const pin = usePickerState(picker, (state) => (state.step === 'map' ? state.pin : null));

  return (
    <>
      {pin ? (
        <PickerConfirmStep key={pin.opening} picker={picker} course={course} pin={pin} />
      ) : (
        <PickerSearchStep picker={picker} course={course} />
      )}
      <DropoffChangeConfirmation confirmation={course.change.confirmation} />
    </>
  );
}

/** On the map, the phone's back button leads to the search instead of out of the picker. */
function useBackToSearch(picker: Picker) {
  const isFocused = useIsFocused();
  const pinnedField = usePickerState(picker, (state) => (state.step === 'map' ? state.pin?.field : undefined));

  usePreventRemove(isFocused && pinnedField !== undefined, ({ data: { action } }) => {
    const isBack = action.type === 'GO_BACK' || action.type === 'POP';
    if (isBack && pinnedField && !picker.isLeaving()) picker.steps.returnToSearch(pinnedField);
    else picker.navigation.dispatch(action);
  });
}
