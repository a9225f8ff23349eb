const locks = new Map<string, Promise<WakeLockSentinel>>();

export async function keepAwake(tag: string): Promise<void> {
  if (!('wakeLock' in navigator)) return;
  await allowSleep(tag);
  const lock = navigator.wakeLock.request('screen');
  locks.set(tag, lock);
  await lock;
}

export async function allowSleep(tag: string): Promise<void> {
  const lock = locks.get(tag);
  locks.delete(tag);
  // If the browser refused the lock, there is nothing to release.
  await lock?.then((held) => held.release()).catch(() => undefined);
}
