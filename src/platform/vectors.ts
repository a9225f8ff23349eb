/** Drawings made of lines and shapes. Whoever needs another element adds it here and to the browser twin. */
export { Circle, default as Svg, Path } from 'react-native-svg';
