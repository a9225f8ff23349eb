import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { APP_UI } from '@/ui/theme/appTheme';

interface Props {
  title: string;
  isChosen: boolean;
  disabled: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
}

/** One of several options. The chosen one is marked. */
export const ChoiceButton = ({ title, isChosen, style, ...button }: Props) => (
  <Button
    {...button}
    variant="outline"
    title={isChosen ? `✓ ${title}` : title}
    accessibilityLabel={title}
    selected={isChosen}
    style={[style, isChosen && styles.chosen]}
  />
);

const styles = StyleSheet.create({ chosen: { borderColor: APP_UI.link, backgroundColor: APP_UI.blueSoft } });
