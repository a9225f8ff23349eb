/** A feature that holds the phone's one microphone for a while. */
export interface MicrophoneUser {
  isBusy(): boolean;
  /** Lets go of the microphone, because a call is about to take it. */
  pauseForCall(): Promise<void> | void;
}

const users = new Set<MicrophoneUser>();

export function registerMicrophoneUser(user: MicrophoneUser): () => void {
  users.add(user);
  return () => {
    users.delete(user);
  };
}

/** Whether a feature other than `asking` holds the microphone. */
export function isMicrophoneBusy(asking?: MicrophoneUser): boolean {
  return [...users].some((user) => user !== asking && user.isBusy());
}

export async function pauseMicrophoneUsers(): Promise<void> {
  await Promise.all([...users].map((user) => user.pauseForCall()));
}
