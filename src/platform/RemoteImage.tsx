import { Image, type ImageProps, type ImageStyle, type StyleProp } from 'react-native';

export interface RemoteImageProps
  extends Pick<ImageProps, 'resizeMethod' | 'fadeDuration' | 'accessibilityIgnoresInvertColors'> {
  uri: string;
  headers?: Record<string, string>;
  skipCache?: boolean;
  resizeMode?: 'contain' | 'cover';
  style?: StyleProp<ImageStyle>;
  accessibilityLabel?: string;
  onLoad?: (size: { width: number; height: number }) => void;
  onError?: () => void;
}

/**
 * A picture from the server, which may require the sign-in. `resizeMethod="resize"` saves memory on cheap phones where
 * a photo is shown small. Do not use it for QR codes: they would lose their sharp edges.
 */
export function RemoteImage({
  uri,
  headers,
  skipCache,
  onLoad,
  onError,
  ...look
}: RemoteImageProps): React.ReactElement {
  return (
    <Image
      {...look}
      source={{ uri, headers, cache: skipCache ? 'reload' : 'default' }}
      onLoad={({ nativeEvent }) => onLoad?.({ width: nativeEvent.source.width, height: nativeEvent.source.height })}
      onError={onError}
    />
  );
}
