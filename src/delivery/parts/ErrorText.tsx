import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { deliveryStyles } from './deliveryStyles';

/** Why something failed, or what has to be mended. Nothing without a text. */
export const ErrorText = ({ text }: { text: string | null | undefined }) =>
  text ? (
    <AnnouncedText role="alert" style={deliveryStyles.error}>
      {text}
    </AnnouncedText>
  ) : null;
