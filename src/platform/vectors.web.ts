import type * as phone from './vectors';

// Browsers draw these by themselves, under the same names: the library would be a twentieth of the first load.
export const Svg = 'svg' as unknown as typeof phone.Svg;
export const Circle = 'circle' as unknown as typeof phone.Circle;
export const Path = 'path' as unknown as typeof phone.Path;
