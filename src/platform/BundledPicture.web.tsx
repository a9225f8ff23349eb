import { useEffect, useEffectEvent } from 'react';
import { StyleSheet } from 'react-native';
import type { BundledPictureProps } from './BundledPicture';
import { whenPictureLoaded } from './picturesAhead.web';

/** A background: React would answer the events of each picture element, in the middle of the start. */
export function BundledPicture({ source, style, onLoadEnd }: BundledPictureProps): React.ReactElement {
  const { uri } = source as { uri: string };
  const isAwaited = onLoadEnd !== undefined;
  const onLoaded = useEffectEvent(() => onLoadEnd?.());

  useEffect(() => {
    if (isAwaited) return whenPictureLoaded(uri, onLoaded);
  }, [uri, isAwaited]);

  return (
    <div
      aria-hidden
      style={{
        flexShrink: 0,
        background: `url("${uri}") center / contain no-repeat`,
        ...(StyleSheet.flatten(style) as React.CSSProperties),
      }}
    />
  );
}
