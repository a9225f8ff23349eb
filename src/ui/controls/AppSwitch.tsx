import { Switch, type SwitchProps } from 'react-native';
import { wasTouchRefused } from '@/platform/pressPause';
import { COLORS } from '../theme/tokens';

const BROWSER_COLORS = { activeThumbColor: COLORS.background }; // the browser's switch has a second thumb colour
const FADED = { opacity: 0.5 };

export function AppSwitch({ onValueChange, ...props }: SwitchProps) {
  return (
    <Switch
      trackColor={{ false: COLORS.borderStrong, true: COLORS.primary }}
      thumbColor={COLORS.background}
      ios_backgroundColor={COLORS.borderStrong}
      {...BROWSER_COLORS}
      accessibilityLabel={props['aria-label']} // phones do not read the other name of it
      {...props}
      // Without a new value, the phone's switch turns back by itself.
      onValueChange={(value) => (wasTouchRefused() ? undefined : onValueChange?.(value))}
      style={[props.disabled && FADED, props.style]}
    />
  );
}
