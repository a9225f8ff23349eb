import { create } from 'zustand';
import type { VoiceCall } from './voiceCall';

export interface VoiceCallState {
  /** Whether calls inside the app are switched on. */
  enabled: boolean;
  /** The one call that this phone can have. */
  call: VoiceCall | null;
  /** A press that places, answers or ends a call is still being carried out. */
  busy: boolean;
  muted: boolean;
  /** The loudspeaker is on. */
  speaker: boolean;
  /** Why the last press during the call failed. */
  error: string | null;
  /** The last call, if it ended without a press on this phone and without an alert. Its end is then announced. */
  quietlyEndedId: string | null;
}

export const NO_CALL: VoiceCallState = {
  enabled: false,
  call: null,
  busy: false,
  muted: false,
  speaker: false,
  error: null,
  quietlyEndedId: null,
};

/** Only the files of `calls` change this store. */
export const useVoiceCallStore = create<VoiceCallState>(() => NO_CALL);

/** Whether the socket must stay open. This begins with the press: the other party may answer before the server does. */
export const needsSocket = ({ call, busy }: VoiceCallState): boolean => call !== null || busy;

export const currentCall = (): VoiceCall | null => useVoiceCallStore.getState().call;
