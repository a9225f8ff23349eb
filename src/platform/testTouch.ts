import type { GestureResponderEvent } from 'react-native';
import { refusingTouches } from './pressPause';

/** Touches the screen here, on the element with this `id`. Returns whether the touch can press something. */
export function touch(pageX = 0, pageY = 0, id = ''): boolean {
  const event = { nativeEvent: { pageX, pageY }, target: { id } } as unknown as GestureResponderEvent;
  return !refusingTouches.onStartShouldSetResponderCapture(event);
}
