import { useIsFocused, usePreventRemove } from '@react-navigation/native';
import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import type { RiderRoutes } from '@/core/screen/routes';
import { DropoffChangeConfirmation } from './DropoffChangeConfirmation';
import { PickerConfirmStep } from './PickerConfirmStep';
import { PickerSearchStep } from './PickerSearchStep';
import { useNamedPoints } from './useNamedPoints';
import { type Picker, usePicker, usePickerState } from './usePicker';
import { usePickerFields } from './usePickerFields';
import { usePickerFocus } from './usePickerFocus';
import { usePickerHandOff } from './usePickerHandOff';
import { usePickerPosition } from './usePickerPosition';
import { type PickerSteps, usePickerSteps } from './usePickerSteps';

type Props = NativeStackScreenProps<RiderRoutes, 'RiderLocationPicker'>;

/** Where a ride begins, passes by and ends: for a new booking, or for the one that is running. */
export function LocationPickerScreen({ route, navigation }: Props) {
  const picker = usePicker(route.params ?? {}, navigation);
  const steps = usePickerSteps(picker);
  const fields = usePickerFields(picker);
  const handOff = usePickerHandOff(picker, steps, fields);
  const position = usePickerPosition(picker, steps, fields, handOff);
  usePickerFocus(picker, fields, handOff, position);
  useNamedPoints(picker);
  useBackToSearch(picker, steps);
  const pin = usePickerState(picker, (state) => (state.step === 'map' ? state.pin : null));

  return (
    <>
      {pin ? (
        <PickerConfirmStep key={pin.opening} picker={picker} steps={steps} handOff={handOff} pin={pin} />
      ) : (
        <PickerSearchStep picker={picker} steps={steps} fields={fields} handOff={handOff} position={position} />
      )}
      <DropoffChangeConfirmation confirmation={handOff.change.confirmation} />
    </>
  );
}

/** The way back from the map leads to the search, not out of the picker. */
function useBackToSearch(picker: Picker, { returnToSearch }: PickerSteps) {
  const isFocused = useIsFocused();
  const pinnedField = usePickerState(picker, (state) => (state.step === 'map' ? state.pin?.field : undefined));

  usePreventRemove(isFocused && pinnedField !== undefined, ({ data: { action } }) => {
    const isBack = action.type === 'GO_BACK' || action.type === 'POP';
    if (isBack && pinnedField && !picker.isLeaving()) returnToSearch(pinnedField);
    else picker.navigation.dispatch(action);
  });
}
