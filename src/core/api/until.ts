const LIMIT_MS = 10_000;

/** For tests: polls until `isTrue`, where events come over a real connection. */
export async function until(isTrue: () => unknown) {
  const startedAt = performance.now();
  while (!isTrue()) {
    if (performance.now() - startedAt > LIMIT_MS) throw new Error(`Not true within ${LIMIT_MS} ms: ${isTrue}`);
    await new Promise((resolve) => setTimeout(resolve, 1));
  }
}
