import { StyleSheet } from 'react-native';
import type { BundledPictureProps } from './BundledPicture';

/**
 * The browser's own picture. React Native's begins to load only once the screen is drawn, and is drawn three times itself.
 */
export function BundledPicture({ source, style, onLoadEnd }: BundledPictureProps): React.ReactElement {
  const { uri } = source as { uri: string };
  return (
    <img
      alt=""
      aria-hidden
      draggable={false}
      src={uri}
      onLoad={onLoadEnd}
      onError={onLoadEnd}
      style={{ flexShrink: 0, objectFit: 'contain', ...(StyleSheet.flatten(style) as React.CSSProperties) }}
    />
  );
}
