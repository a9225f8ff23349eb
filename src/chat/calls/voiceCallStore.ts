import { create } from 'zustand';
import type { VoiceCall } from './voiceCall';

export interface VoiceCallStore {
  /** Calls inside the app are switched on. */
  enabled: boolean;
  /** The one call of this phone. */
  call: VoiceCall | null;
  /** A press about calls is being carried out. */
  busy: boolean;
  muted: boolean;
  /** The call sounds from the loudspeaker. */
  speaker: boolean;
  /** Why the last press on the running call failed. */
  error: string | null;
  /** The last call, if it ended without a press on this phone and without an alert. */
  quietlyEndedId: string | null;
  apply(change: Partial<Omit<VoiceCallStore, 'apply'>>): void;
}

export const NO_CALL = {
  enabled: false,
  call: null,
  busy: false,
  muted: false,
  speaker: false,
  error: null,
  quietlyEndedId: null,
};

/** Written by the call manager alone. */
export const useVoiceCallStore = create<VoiceCallStore>((set) => ({ ...NO_CALL, apply: set }));

/** The news of a call counts from the press that places it: the other party may answer before the server does. */
export const needsSocket = ({ call, busy }: VoiceCallStore): boolean => call !== null || busy;

export const currentCall = (): VoiceCall | null => useVoiceCallStore.getState().call;
