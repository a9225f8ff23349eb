import type { IconName } from '@/ui/controls/AppIcon';
import type { ReferralRewardInfo } from '../profileService';

/** A kind of invitation that is rewarded. */
export interface ReferralRewardGroup {
  key: 'rider' | 'driver';
  title: string;
  icon: IconName;
  active: boolean;
}

/** The kinds of invitations that the account is rewarded for at present. */
export function referralRewardGroups(info: ReferralRewardInfo): ReferralRewardGroup[] {
  const isRider = info.role === 'rider';
  const forRiders = isRider ? info.riderToRider : info.driverToRider;
  const forDrivers = isRider ? info.riderToDriver : info.driverToDriver;
  const paysFor = (...percents: (number | null | undefined)[]) => percents.some((percent) => (percent ?? 0) > 0);
  const groups: ReferralRewardGroup[] = [
    {
      key: 'rider',
      title: 'Giới thiệu khách',
      icon: 'person-add-outline',
      active: forRiders.enabled && paysFor(info.referredRiderShortPercent, info.referredRiderLongPercent),
    },
    {
      key: 'driver',
      title: 'Giới thiệu tài xế',
      icon: 'car-outline',
      active: forDrivers.enabled && paysFor(info.referredDriverPercent),
    },
  ];
  return groups.filter(({ active }) => info.enabled && active);
}
