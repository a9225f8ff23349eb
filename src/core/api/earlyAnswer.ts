/** An answer that is asked for ahead of the first screen. Whoever needs it first takes it; the first draw may look at it. */
export function createEarlyAnswer<T>() {
  let asked: Promise<T> | undefined;
  let answer: T | undefined;
  return {
    ask(read: () => Promise<T>): void {
      const reading = read();
      asked = reading;
      reading.then(
        (value) => {
          if (asked === reading) answer = value;
        },
        () => {}, // who takes it hears of the failure
      );
    },
    /** undefined: not there yet, or already taken. */
    peek: () => answer,
    take(): Promise<T> | undefined {
      const taken = asked;
      asked = undefined;
      answer = undefined;
      return taken;
    },
  };
}
