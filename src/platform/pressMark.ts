/** On phones the app's root keeps refused touches to itself: see `refusesTouch`. */
export function markPressPause(_paused: boolean, _spot: { x: number; y: number } | null): void {}
