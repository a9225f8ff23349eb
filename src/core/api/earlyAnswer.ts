/** An answer that is asked for before there are screens, and that the first one to need it takes. */
export function createEarlyAnswer<T>() {
  let asked: Promise<T> | undefined;
  return {
    ask(read: () => Promise<T>): void {
      asked = read();
      asked.catch(() => {}); // whoever takes it hears of the failure
    },
    /** undefined: nobody has asked, or it is already taken. */
    take(): Promise<T> | undefined {
      const taken = asked;
      asked = undefined;
      return taken;
    },
  };
}
