/** The delay, up to 10% shorter or longer: after an outage, the phones must not all return at the same moment. */
export const withJitter = (delayMs: number): number => delayMs * (0.9 + 0.2 * Math.random());
