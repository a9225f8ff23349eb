/** Nothing to do on phones: the app's root refuses the touches itself (`refusingTouches`). */
export function coverPresses(_middle: { x: number; y: number }, _radius: number, _ms: number): void {}
