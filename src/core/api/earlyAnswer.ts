/** An answer that is requested before any screen exists. The first screen that needs it takes it. */
export function createEarlyAnswer<T>() {
  let asked: Promise<T> | undefined;
  return {
    ask(read: () => Promise<T>): void {
      asked = read();
      asked.catch(() => {}); // a failure reaches the caller of `take`
    },
    /** Undefined if nothing was requested, or if the answer has been taken before. */
    take(): Promise<T> | undefined {
      const taken = asked;
      asked = undefined;
      return taken;
    },
  };
}
