import { useEffect, useRef } from 'react';
import { speak, stopSpeaking } from '@/platform/speech';
import { useLatest } from '@/platform/useLatest';
import { type NavGuidance, navVoiceStage } from './navGuidance';

interface VoiceOptions {
  /** The phase of the guidance. In a new phase, turns are announced again. */
  phaseKey: string | null;
  enabled: boolean;
  muted: boolean;
}

/** Says each turn twice at most: when it comes near, and when it is close. */
export function useNavVoiceGuidance(guidance: NavGuidance | null, { phaseKey, enabled, muted }: VoiceOptions): void {
  const spoken = useRef({ phaseKey, stages: new Map<string, number>() });
  const distanceM = useLatest(guidance?.distanceM ?? 0);
  const { key, instruction } = guidance ?? {};
  const stage = guidance ? navVoiceStage(guidance.distanceM) : 0;

  useEffect(() => {
    if (spoken.current.phaseKey !== phaseKey) spoken.current = { phaseKey, stages: new Map() };
    const { stages } = spoken.current;
    if (!phaseKey || !enabled || muted || !key || !instruction || stage <= (stages.get(key) ?? 0)) return;

    let isCurrent = true;
    const say = async () => {
      await stopSpeaking().catch(() => {});
      if (!isCurrent) return;
      stages.set(key, stage);
      await speak(promptText(instruction, distanceM.current));
    };
    say().catch(() => {}); // a phone without a voice still shows the way
    return () => {
      isCurrent = false;
      stopSpeaking().catch(() => {});
    };
  }, [phaseKey, enabled, muted, key, instruction, stage, distanceM]);
}

function promptText(instruction: string, distanceM: number): string {
  const metres = Math.round(distanceM / 10) * 10;
  return metres < 10 ? instruction : `Còn ${metres} mét. ${instruction}`;
}
