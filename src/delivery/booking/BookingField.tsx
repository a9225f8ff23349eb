import type { ComponentProps } from 'react';
import { KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { DeliveryField } from '../parts/DeliveryField';
import type { FieldErrors } from './useDeliveryBooking';

interface BookingFieldProps extends Omit<ComponentProps<typeof DeliveryField>, 'validationError'> {
  /** The key of this field in `errors`. The form scrolls to the first field with an error. */
  name: string;
  errors: FieldErrors;
}

export function BookingField({ name, errors, ...field }: BookingFieldProps) {
  return (
    <KeyboardFormAnchor id={name}>
      <DeliveryField {...field} validationError={errors[name]} />
    </KeyboardFormAnchor>
  );
}
