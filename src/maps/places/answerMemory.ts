/** A cache for answers of the map provider. Each answer expires; if the cache is full, the oldest one is dropped. */
export function createAnswerMemory<Answer>(maxEntries: number, lifetimeMs: number) {
  const entries = new Map<string, { at: number; answer: Answer }>();
  return {
    get(key: string): Answer | undefined {
      const entry = entries.get(key);
      return entry && Date.now() - entry.at < lifetimeMs ? entry.answer : undefined;
    },
    set(key: string, answer: Answer): void {
      if (entries.size >= maxEntries) entries.delete(entries.keys().next().value as string);
      entries.set(key, { at: Date.now(), answer });
    },
  };
}
