import { useEffect, useState } from 'react';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useAppActive } from '@/core/screen/useAppActive';
import { NavStepBanner } from '@/maps/routing/NavStepBanner';
import { setRideNavigationMode } from '@/maps/routing/rideNavigationChoice';
import { useNavVoiceGuidance } from '@/maps/routing/useNavVoiceGuidance';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { useRideGuide, useRideNavigation } from './RideGuide';

interface Props {
  rideId: string;
  top: number;
  /** How much of the map the announced turn covers; 0 while there is none. */
  onHeightChange: (height: number) => void;
}

/** Shows and says the next turn to a driver who is led. */
export function TurnBanner({ rideId, top, onHeightChange }: Props) {
  const { phaseKey } = useRideNavigation();
  const { guidance } = useRideGuide();
  const turn = guidance?.guidance ?? null;
  const [muted, setMuted] = useState(false);
  const enabled = useAppActive();
  useNavVoiceGuidance(turn, { phaseKey, enabled, muted });

  const hasTurn = turn !== null;
  useEffect(() => {
    if (!hasTurn) onHeightChange(0);
  }, [hasTurn, onHeightChange]);

  const { sidePanel, mapLeft } = useResponsiveLayout();
  const insets = useSafeAreaInsets();
  if (!phaseKey) return null;
  return (
    <NavStepBanner
      guidance={turn}
      voiceMuted={muted}
      onToggleVoice={() => setMuted(!muted)}
      onClose={() => setRideNavigationMode(rideId, 'overview')}
      onLayout={({ nativeEvent }) => hasTurn && onHeightChange(Math.round(nativeEvent.layout.height))}
      style={{ top, left: sidePanel ? mapLeft : 0, right: insets.right }}
    />
  );
}
