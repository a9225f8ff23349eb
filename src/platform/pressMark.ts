/** On phones the app's root keeps refused touches to itself: see `refusesTouch`. */
export function markPressPause(_until: number, _spot: { x: number; y: number; until: number } | null): void {}
