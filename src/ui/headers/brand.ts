import type { ImageSourcePropType } from 'react-native';

/** The brand word in texts. */
export const BRAND_NAME = 'zuvo';

/** Logo heights by place. */
export const BRAND_LOGO_SIZE = { auth: 56, inline: 36, header: 40, homeHeader: 50, drawer: 44, modal: 52 } as const;

/** `inverse`: the white logo, for coloured backgrounds. */
export function getBrandLogoSource(inverse = false, driver = false): ImageSourcePropType {
  if (driver) {
    return inverse
      ? require('../../../assets/brand/logo-driver-white.webp')
      : require('../../../assets/brand/logo-driver-blue.webp');
  }
  return inverse ? require('../../../assets/brand/logo-white.webp') : require('../../../assets/brand/logo-blue.webp');
}
