import { Image, type ImageProps } from 'react-native';

export interface BundledPictureProps extends Pick<ImageProps, 'source' | 'style'> {
  /** Called even if the picture could not be loaded. */
  onLoadEnd?: () => void;
}

/** A picture that comes with the app, never cropped. Screen readers skip it: the control around it has the label. */
export function BundledPicture(picture: BundledPictureProps): React.ReactElement {
  return <Image aria-hidden accessibilityIgnoresInvertColors resizeMode="contain" fadeDuration={0} {...picture} />;
}
