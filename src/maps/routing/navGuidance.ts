import { formatDistance } from '@/core/text/format';
import type { IconName } from '@/ui/controls/AppIcon';
import type { NavTrackingState } from './navTracking';

/** The turn to announce now. */
export interface NavGuidance {
  key: string;
  instruction: string;
  maneuver: string;
  /** From the driver to the turn. */
  distanceM: number;
}

const ANNOUNCED_M = 150;
const CLOSE_M = 45;

/** Null if no turn is near, or if it is not known where on the route the driver is. */
export function resolveNavGuidance({ route, match, misses, turnIndex }: NavTrackingState): NavGuidance | null {
  const turn = route?.turns[turnIndex];
  if (!turn || !match || misses > 0) return null;
  const { key, instruction, maneuver } = turn;
  const distanceM = Math.max(0, turn.atM - match.atM);
  return distanceM <= ANNOUNCED_M ? { key, instruction, maneuver, distanceM } : null;
}

/** Each turn is spoken twice: from afar (1) and when it is close (2). */
export function navVoiceStage(distanceM: number): 0 | 1 | 2 {
  if (distanceM <= CLOSE_M) return 2;
  return distanceM <= ANNOUNCED_M ? 1 : 0;
}

export function formatNavDistanceM(distanceM: number): string {
  if (distanceM < 10) return 'Ngay phía trước';
  if (distanceM < 1_000) return `${Math.round(distanceM / 10) * 10} m`;
  return formatDistance(distanceM / 1_000);
}

const ICONS: [RegExp, IconName][] = [
  [/^arrive$/, 'flag'],
  [/u-?turn/, 'return-down-back'],
  [/roundabout|rotary/, 'sync'],
  [/left/, 'arrow-back'],
  [/right/, 'arrow-forward'],
  [/merge|fork/, 'git-merge'],
];

export function maneuverIconName(maneuver: string): IconName {
  return ICONS.find(([pattern]) => pattern.test(maneuver))?.[1] ?? 'arrow-up';
}
