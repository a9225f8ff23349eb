/*
 * Chooses by the source between a plain `Image` and one fed by `usePublicImage`. Only the second
 * path uses `fallbackSource`.
 */
import { Image, type ImageProps, type ImageSourcePropType } from 'react-native';
import { publicImageUrl } from './mediaSources';
import { usePublicImage } from './usePublicImage';

interface Props extends ImageProps {
  /** Shown if a public picture cannot be shown. */
  fallbackSource?: ImageSourcePropType;
}

/** An image that keeps public pictures on the phone. */
export function PublicAssetImage({ fallbackSource, ...image }: Props) {
  const address = publicAddress(image.source);
  return address ? <CachedImage {...image} address={address} fallbackSource={fallbackSource} /> : <Image {...image} />;
}

export function CachedImage({
  address,
  fallbackSource,
  onError,
  ...image
}: Omit<Props, 'source'> & { address: string }) {
  const picture = usePublicImage(address, fallbackSource);
  return (
    <Image
      {...image}
      source={picture.source}
      onError={(event) => {
        // The hook hears of the failure before the caller's own handler does.
        picture.onError();
        onError?.(event);
      }}
    />
  );
}

function publicAddress(source: ImageProps['source']) {
  // Numbers (bundled pictures) and arrays of sources have no `uri` and go to the plain `Image`.
  if (typeof source !== 'object' || !('uri' in source)) return null;
  // Headers make a source private, whatever its address.
  return source.headers ? null : publicImageUrl(source.uri);
}
