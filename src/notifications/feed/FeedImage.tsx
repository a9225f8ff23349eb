import { Image, type ImageStyle, type StyleProp } from 'react-native';
import { usePublicImage } from '@/ui/images/usePublicImage';

interface Props {
  imageUrl: string | null | undefined;
  style?: StyleProp<ImageStyle>;
}

/** The picture of an article or notification. One that cannot be loaded takes no room. */
export function FeedImage({ imageUrl, style }: Props) {
  const { source, failed, onError } = usePublicImage(imageUrl);
  if (!imageUrl || failed) return null;
  return <Image source={source} resizeMode="cover" style={style} onError={onError} />;
}
