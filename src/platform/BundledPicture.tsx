import { Image, type ImageProps } from 'react-native';

export interface BundledPictureProps extends Pick<ImageProps, 'source' | 'style'> {
  /** Also when it could not be loaded. */
  onLoadEnd?: () => void;
}

/** A picture that comes with the app, shown whole. It says nothing aloud: the control around one carries the label. */
export function BundledPicture(picture: BundledPictureProps): React.ReactElement {
  return <Image aria-hidden accessibilityIgnoresInvertColors resizeMode="contain" fadeDuration={0} {...picture} />;
}
