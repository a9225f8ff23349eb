/*
 * Joins the operator's item for a slot with the fallbacks and hands the result to `BrandHero`.
 * Title and subtitle fall back separately, so an item with only a title keeps the fallback
 * subtitle.
 */
import type { ImageSourcePropType } from 'react-native';
import { BrandHero, type BrandHeroProps } from './BrandHero';
import { useUiContentSlot } from './UiContentProvider';
import type { UiContentSlot } from './uiContent';
import { usePublicImage } from './usePublicImage';

interface Props extends Pick<BrandHeroProps, 'illustrationStyle' | 'compact' | 'appearance' | 'style'> {
  slot: UiContentSlot;
  fallbackTitle: string;
  fallbackSubtitle?: string;
  fallbackIllustration?: ImageSourcePropType;
  /** False: the operator can change only the texts. */
  allowConfiguredIllustration?: boolean;
  /**
   * Applied to the fallback subtitle too, but not called when there is no subtitle at all.
   */
  formatSubtitle?: (subtitle: string) => string;
}

/** A card whose texts and picture the operator can set. Until then it shows the fallbacks. */
export function UiHero({
  slot,
  fallbackTitle,
  fallbackSubtitle,
  fallbackIllustration,
  allowConfiguredIllustration = true,
  formatSubtitle = (subtitle) => subtitle,
  ...look
}: Props) {
  const item = useUiContentSlot(slot);
  // Without an address here, the card also gets no error handler.
  const configured = allowConfiguredIllustration ? item?.imageUrl : null;
  const picture = usePublicImage(configured, fallbackIllustration);
  // `||` and not `??`, so that an empty text from the operator counts as not set.
  const subtitle = item?.subtitle || fallbackSubtitle;
  return (
    <BrandHero
      {...look}
      title={item?.title || fallbackTitle}
      subtitle={subtitle && formatSubtitle(subtitle)}
      illustration={picture.source}
      onIllustrationError={configured ? picture.onError : undefined}
    />
  );
}
