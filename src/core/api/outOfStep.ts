/** A delay, up to a tenth shorter or longer: phones that lost one server must not all come back to it in step. */
export const outOfStep = (delayMs: number): number => delayMs * (0.9 + 0.2 * Math.random());
