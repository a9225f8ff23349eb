import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { deliveryStyles } from './deliveryStyles';

/** An error message. Draws nothing without a text. */
export const ErrorText = ({ text }: { text: string | null | undefined }) =>
  text ? (
    <AnnouncedText role="alert" style={deliveryStyles.error}>
      {text}
    </AnnouncedText>
  ) : null;
