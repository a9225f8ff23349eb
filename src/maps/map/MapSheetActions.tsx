/*
 * Places a screen's round map buttons just above its sheet: a function button on the left, a
 * column on the right and an optional control of the screen in the middle. The number of buttons
 * and the measured height of the middle control give one total height, which is reported to the
 * screen and also helps decide how high everything stands. Pressing the locate button starts a
 * guarded search for the position. Its result goes to `onLocate`, or, if a missing permission may
 * be the cause, the user gets an explanation.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { UserRole } from '@/core/config/appVariant';
import type { LatLng } from '@/core/geo/geoMath';
import { usePermissionAction } from '@/core/permissions/permissionAction';
import { canPresentPermissionPrompt } from '@/core/permissions/promptCooldown';
import { useLatest } from '@/platform/useLatest';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { toggled } from '@/ui/controls/toggled';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { SCREEN_GUTTER } from '@/ui/theme/screenLayout';
import { COLORS, SHADOW } from '@/ui/theme/tokens';
import { ensureCoreLocationPermission, explainMissingLocation } from '../location/ensureLocation';
import { getLocationBlockedReason } from '../location/locationAccess';
import { mapSheetOverlayBottom } from './mapSheetFrame';

interface Props {
  /** Measured from the bottom of the screen. */
  sheetHeight: number;
  sheetGap?: number;
  onLocate: (position: LatLng) => void;
  /** Replaces the usual search for the position. */
  resolveLocation?: () => Promise<LatLng | null>;
  role?: UserRole;
  /** The map is centred on the present position. */
  locateActive?: boolean;
  locateVisible?: boolean;
  onNavigate?: () => void;
  /** The navigation mode of the driver's ride. In "follow", the map follows the driver. */
  navigationMode?: string | null;
  onDirections?: () => void;
  onFunctions?: () => void;
  functionsDisabled?: boolean;
  /** A control of the screen's own, between the buttons. */
  centerAction?: ReactNode;
  /**
   * Receives the height of the whole group. A function that is new on every render is called after
   * every render, so pass a stable one.
   */
  onControlHeightChange?: (height: number) => void;
}

export const MAP_BUTTON_SIZE = 48;
const BUTTON_GAP = 8;
const CENTER_GAP = 12;

/** The round buttons above a map's sheet. */
export function MapSheetActions(props: Props) {
  const { role = 'rider', locateVisible = true, navigationMode = null, centerAction, onControlHeightChange } = props;
  const layout = useResponsiveLayout();
  const insets = useSafeAreaInsets();
  const locate = useLocate(props);
  const [measuredCenter, setMeasuredCenter] = useState(MAP_BUTTON_SIZE);

  const buttons = [props.onNavigate, locateVisible, props.onDirections].filter(Boolean).length;
  // Three buttons need 3 × 56 − 8 = 160. With none, one button's height is still reserved for the
  // row that the function button and the middle control stand in.
  const columnHeight = Math.max(1, buttons) * (MAP_BUTTON_SIZE + BUTTON_GAP) - BUTTON_GAP;
  const centerHeight = centerAction ? Math.max(MAP_BUTTON_SIZE, measuredCenter) : MAP_BUTTON_SIZE;
  // The middle control stands in the row of the top button, so only its height above 48 is added.
  // A column of 160 with a control of 80 gives 160 + 80 − 48 = 192.
  const controlHeight = columnHeight + centerHeight - MAP_BUTTON_SIZE;
  useEffect(() => onControlHeightChange?.(controlHeight), [onControlHeightChange, controlHeight]);

  const base = mapSheetOverlayBottom(layout, insets, props.sheetHeight, controlHeight, props.sheetGap);
  // Raises the column by half of the extra height, so that the top button and the middle control
  // share a centre. With a control of 80 and a column of 160, the button spans 128 to 176 above
  // `base` and the control 112 to 192: both centre on 152.
  const columnBottom = base + (centerHeight - MAP_BUTTON_SIZE) / 2;
  const topButton = columnHeight - MAP_BUTTON_SIZE; // above the column's bottom
  const left = (layout.sidePanel ? layout.mapLeft : insets.left) + SCREEN_GUTTER;
  const right = insets.right + SCREEN_GUTTER;

  return (
    <View pointerEvents="box-none" style={styles.overlay}>
      {props.onFunctions && (
        <View style={[styles.place, { left, bottom: columnBottom + topButton }]}>
          <RoundButton
            icon="grid-outline"
            label={role === 'driver' ? 'Mở chức năng tài xế' : 'Mở chức năng chuyến đi'}
            look="filled"
            disabled={props.functionsDisabled}
            onPress={props.onFunctions}
          />
        </View>
      )}
      {centerAction && (
        <View
          pointerEvents="box-none"
          onLayout={({ nativeEvent }) => {
            // Rounded up, so that a fractional height gets enough room: 52.4 reserves 53. A height
            // of 0 is ignored below and the last measurement stays.
            const height = Math.ceil(nativeEvent.layout.height);
            if (height > 0) setMeasuredCenter(height);
          }}
          style={[
            styles.center,
            {
              left: left + MAP_BUTTON_SIZE + CENTER_GAP,
              right: right + MAP_BUTTON_SIZE + CENTER_GAP,
              bottom: base + topButton,
            },
          ]}
        >
          {centerAction}
        </View>
      )}
      <View pointerEvents="box-none" style={[styles.column, { right, bottom: columnBottom }]}>
        {props.onNavigate && (
          <RoundButton
            icon="navigate"
            label={navigationMode ? 'Về lộ trình' : 'Dẫn đường trong zuvo'}
            look={navigationMode === 'follow' ? 'active' : 'plain'}
            selected={navigationMode === 'follow'}
            onPress={props.onNavigate}
          />
        )}
        {locateVisible && (
          <RoundButton
            icon="locate"
            label="Về vị trí hiện tại"
            look={props.locateActive ? 'active' : 'plain'}
            selected={props.locateActive ?? false}
            busy={locate.isLocating}
            onPress={locate.run}
          />
        )}
        {props.onDirections && <RoundButton icon="map" label="Mở Google Maps" onPress={props.onDirections} />}
      </View>
    </View>
  );
}

/** Runs one search at a time. Its result is ignored if the button has disappeared or the user has left the screen. */
function useLocate({ locateVisible = true, role, resolveLocation, onLocate }: Props) {
  const [isLocating, setIsLocating] = useState(false);
  const startAction = usePermissionAction();
  // The search outlives the render that started it, so after an `await` the button's visibility
  // and the callback are read from here, not from that render's props.
  const latest = useLatest({ locateVisible, onLocate });
  // A ref changes at once. Two presses before the next render would both still read `isLocating`
  // as false.
  const isRunning = useRef(false);

  const run = async () => {
    if (isRunning.current || !latest.current.locateVisible) return;
    isRunning.current = true;
    setIsLocating(true);
    const scope = startAction();
    // Must be asked again after an `await`, because the button or the screen can go away in the
    // meantime.
    const isWanted = () => latest.current.locateVisible && scope.shouldContinue();
    const search = { ...scope, role, preferFresh: true, openSettingsWhenBlocked: true };
    try {
      // Read before the search, so that it tells whether a prompt was allowed at the moment of the
      // press, whatever the search changes.
      const mayAsk = await canPresentPermissionPrompt('location');
      const position = await (resolveLocation ? resolveLocation() : ensureCoreLocationPermission(search));
      if (position && isWanted()) latest.current.onLocate(position);
      // If a prompt was allowed, a search without a result ends quietly. If not, the press may
      // have had no visible effect, so the reason is looked up.
      const blockedBy = position || mayAsk ? null : await getLocationBlockedReason();
      // Not awaited, so the button can be pressed again without waiting for the explanation to
      // finish.
      if (blockedBy && isWanted()) void explainMissingLocation(blockedBy, isWanted);
    } catch {
      // The map stays where it is, and the user can press again.
    } finally {
      // Runs after a result, a search without one and an error alike. Without it, one failed
      // search would block the button for good.
      isRunning.current = false;
      setIsLocating(false);
    }
  };
  return { isLocating, run };
}

interface ButtonProps {
  icon: IconName;
  label: string;
  look?: 'plain' | 'active' | 'filled';
  selected?: boolean;
  /**
   * Shows a spinner and blocks presses like `disabled`, but without dimming the button.
   */
  busy?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

function RoundButton({ icon, label, look = 'plain', selected, busy, disabled = false, onPress }: ButtonProps) {
  const color = look === 'filled' ? COLORS.onPrimary : COLORS.primaryPressed;
  return (
    <Pressable
      role="button"
      aria-label={label}
      {...toggled(selected)}
      aria-busy={busy}
      aria-disabled={disabled || busy}
      disabled={disabled || busy}
      hitSlop={8}
      onPress={onPress}
      style={({ pressed }) => [styles.button, styles[look], (pressed || disabled) && styles.dimmed]}
    >
      {busy ? <ActivityIndicator size="small" color={color} /> : <AppIcon name={icon} size={22} color={color} />}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  overlay: { ...StyleSheet.absoluteFill, zIndex: 24, elevation: 24 },
  place: { position: 'absolute' },
  center: { position: 'absolute', minHeight: MAP_BUTTON_SIZE, alignItems: 'center', justifyContent: 'center' },
  column: { position: 'absolute', alignItems: 'flex-end', gap: BUTTON_GAP },
  button: {
    ...SHADOW.card,
    width: MAP_BUTTON_SIZE,
    height: MAP_BUTTON_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderColor: COLORS.primary,
    borderRadius: MAP_BUTTON_SIZE / 2,
  },
  plain: { backgroundColor: COLORS.background },
  active: { backgroundColor: COLORS.primaryLight },
  filled: { backgroundColor: COLORS.primary },
  dimmed: { opacity: 0.65 },
});
