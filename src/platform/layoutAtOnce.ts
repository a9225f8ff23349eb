import type { ComponentRef } from 'react';
import type { LayoutChangeEvent, View } from 'react-native';

/** Phones tell of a view's size when they have it. */
export function layoutAtOnce(
  _view: ComponentRef<typeof View> | null,
  _onLayout: (event: LayoutChangeEvent) => void,
): void {}
