// The screens of this folder, for the stacks alone.
export { LocationPickerScreen } from './picker/LocationPickerScreen';
