import { Image, type ImageSourcePropType, type ImageStyle, type StyleProp } from 'react-native';
import { RemoteImage } from '@/platform/RemoteImage';

export interface PictureSize {
  width: number;
  height: number;
}

interface Props {
  source: ImageSourcePropType;
  style: StyleProp<ImageStyle>;
  /** Fills the frame. What does not fit is cut off. */
  cropped?: boolean;
  onLoad: (size: PictureSize) => void;
  onError?: () => void;
}

/**
 * A picture of any origin, shown whole unless `cropped`. Screen readers skip it: the control around it has the label.
 * It is decoded at about the size at which it is shown, because a page of full photos would not fit into a cheap
 * phone's memory.
 */
export function Picture({ source, cropped, onLoad, ...picture }: Props) {
  const look = {
    ...picture,
    resizeMode: cropped ? 'cover' : 'contain',
    resizeMethod: 'resize',
    fadeDuration: 0,
    accessibilityIgnoresInvertColors: true,
  } as const;
  if (typeof source === 'object' && 'uri' in source && source.uri) {
    const { uri, headers, cache } = source;
    return <RemoteImage {...look} uri={uri} headers={headers} skipCache={cache === 'reload'} onLoad={onLoad} />;
  }
  // Browsers do not tell the size of a picture that belongs to the app itself.
  const loaded = (size: PictureSize | undefined) => onLoad(size ?? { width: 0, height: 0 });
  return (
    <Image {...look} source={source} accessible={false} onLoad={({ nativeEvent }) => loaded(nativeEvent.source)} />
  );
}
