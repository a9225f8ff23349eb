/** On phones the app's root keeps refused touches to itself: see `refusingTouches`. */
export function coverPresses(_middle: { x: number; y: number }, _radius: number, _ms: number): void {}
