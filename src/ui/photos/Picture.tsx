import { Image, type ImageSourcePropType, type ImageStyle, type StyleProp } from 'react-native';
import { RemoteImage } from '@/platform/RemoteImage';

export interface PictureSize {
  width: number;
  height: number;
}

interface Props {
  source: ImageSourcePropType;
  style: StyleProp<ImageStyle>;
  onLoad: (size: PictureSize) => void;
  onError?: () => void;
}

/**
 * A whole picture of any origin, not announced: the control around it says what it is.
 * It is decoded at about the size it is shown at; a page of full photos would not fit into a cheap phone's memory.
 */
export function Picture({ source, onLoad, ...picture }: Props) {
  const look = {
    ...picture,
    resizeMode: 'contain',
    resizeMethod: 'resize',
    fadeDuration: 0,
    accessibilityIgnoresInvertColors: true,
  } as const;
  if (typeof source === 'object' && 'uri' in source && source.uri) {
    return <RemoteImage {...look} uri={source.uri} headers={source.headers} onLoad={onLoad} />;
  }
  return (
    <Image {...look} source={source} accessible={false} onLoad={({ nativeEvent }) => onLoad(nativeEvent.source)} />
  );
}
