/*
 * Stacks the guidance banner for several turns, for no guidance and for a fixed muted state. The
 * banners in the places share one mute state, so the voice button of one switches them all; the
 * last gets no toggle and stays muted.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { NavStepBanner } from '@/maps/routing/NavStepBanner';
import type { NavGuidance } from '@/maps/routing/navGuidance';

/**
 * The instruction is also the key, so two turns in the list must not have the same text.
 */
const turn = (maneuver: string, distanceM: number, instruction: string): NavGuidance => ({
  key: instruction,
  maneuver,
  distanceM,
  instruction,
});

const TURNS = [
  turn('turn-right', 148, 'Rẽ phải vào Lê Thánh Tôn'),
  turn('roundabout', 42, 'Tại Vòng xoay Quách Thị Trang, đi vào đường Trần Hưng Đạo'),
  turn('turn-slight-left', 6, 'Chếch trái vào Đường song hành Xa lộ Hà Nội, hướng về Thành phố Thủ Đức và Biên Hòa'),
  turn('arrive', 120, 'Sắp tới điểm đến'),
];

/** The banner of the turn-by-turn guidance. */
export default function GuidancePage() {
  const [muted, setMuted] = useState(false);
  // Closing does nothing here, so every banner stays in view.
  const switches = { voiceMuted: muted, onToggleVoice: () => setMuted(!muted), onClose: () => {} };
  return (
    <SafeAreaView style={styles.page}>
      {TURNS.map((guidance) => (
        <View key={guidance.key} style={styles.place}>
          <NavStepBanner guidance={guidance} {...switches} />
        </View>
      ))}
      <View style={styles.place}>
        <NavStepBanner guidance={null} {...switches} />
      </View>
      <NavStepBanner guidance={TURNS[0]} voiceMuted onClose={() => {}} style={styles.last} />
    </SafeAreaView>
  );
}

/**
 * Five places of 136, four turns and one without guidance, take up 680, which is where the last
 * banner begins. Adding a turn means raising that number by 136.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: '#E7E4DC' },
  place: { height: 136 },
  last: { top: 680 },
});
