/**
 * Does nothing, since tests have no screen to keep on.
 */
export async function keepAwake(_tag: string): Promise<void> {}
export async function allowSleep(_tag: string): Promise<void> {}
