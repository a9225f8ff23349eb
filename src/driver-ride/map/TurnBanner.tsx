/*
 * Shows the next turn in a banner and passes the same turn to the voice guidance, both read from
 * the ride guide. The banner's measured height goes back to the parent through
 * `onTurnHeightChange` and also decides how far down notices start. Closing the banner only
 * switches the ride to 'overview'.
 */
import { useEffect, useState } from 'react';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useAppActive } from '@/core/screen/useAppActive';
import { NavStepBanner } from '@/maps/routing/NavStepBanner';
import { setRideNavigationMode } from '@/maps/routing/rideNavigationChoice';
import { useNavVoiceGuidance } from '@/maps/routing/useNavVoiceGuidance';
import { useNoticesBelow } from '@/ui/controls/HeaderToast';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { useRideGuide, useRideNavigation } from './RideGuide';

interface Props {
  rideId: string;
  top: number;
  /** How much of the map the announced turn covers; 0 while there is none. */
  onTurnHeightChange: (height: number) => void;
}

/** Shows and says the next turn to a driver who is guided. */
export function TurnBanner({ rideId, top, onTurnHeightChange }: Props) {
  const { phaseKey } = useRideNavigation();
  const { guidance } = useRideGuide();
  const turn = guidance?.guidance ?? null;
  const [muted, setMuted] = useState(false);
  const enabled = useAppActive();
  useNavVoiceGuidance(turn, { phaseKey, enabled, muted });

  const [height, setHeight] = useState(0);
  const turnHeight = turn ? height : 0;
  useEffect(() => onTurnHeightChange(turnHeight), [turnHeight, onTurnHeightChange]);
  // With a phase but no turn the banner still stands, so notices stay below it while the parent is
  // told 0. With `top` 50 and a height of 90 they start at 140.
  useNoticesBelow(top + (phaseKey ? height : 0));

  const { sidePanel, mapLeft } = useResponsiveLayout();
  const insets = useSafeAreaInsets();
  // Must stay below the hooks, because React needs the same ones on each render.
  if (!phaseKey) return null;
  return (
    <NavStepBanner
      guidance={turn}
      voiceMuted={muted}
      onToggleVoice={() => setMuted(!muted)}
      onClose={() => setRideNavigationMode(rideId, 'overview')}
      onLayout={({ nativeEvent }) => setHeight(Math.round(nativeEvent.layout.height))}
      style={{ top, left: sidePanel ? mapLeft : 0, right: insets.right }}
    />
  );
}
