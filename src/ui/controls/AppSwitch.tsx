import { Switch, type SwitchProps } from 'react-native';
import { COLORS } from '../theme/tokens';

const BROWSER_COLORS = { activeThumbColor: COLORS.background }; // the browser's switch has a second thumb colour
const FADED = { opacity: 0.5 };

export function AppSwitch(props: SwitchProps) {
  return (
    <Switch
      trackColor={{ false: COLORS.borderStrong, true: COLORS.primary }}
      thumbColor={COLORS.background}
      ios_backgroundColor={COLORS.borderStrong}
      {...BROWSER_COLORS}
      accessibilityLabel={props['aria-label']} // phones ignore `aria-label` here
      {...props}
      style={[props.disabled && FADED, props.style]}
    />
  );
}
