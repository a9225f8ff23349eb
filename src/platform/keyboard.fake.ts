export * from './keyboard.web';

export function pressByKeyboard(): void {}
