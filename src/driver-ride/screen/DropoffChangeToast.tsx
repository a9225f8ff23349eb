import { useIsFocused } from '@react-navigation/native';
import { StyleSheet, Text } from 'react-native';
import { useAppActive } from '@/core/screen/useAppActive';
import { LocationPin } from '@/rides/display/LocationPin';
import { useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { HeaderToast } from '@/ui/controls/HeaderToast';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT } from '@/ui/theme/tokens';
import { type OpenedRide, useOpenedRideState } from './openedRide';

/**
 * Tells the driver that the rider has changed the destination. It waits while the driver looks at something else, and while
 * another notice covers its place.
 */
export function DropoffChangeToast({ opened }: { opened: OpenedRide }) {
  const change = useOpenedRideState(opened, (state) => state.dropoffChange);
  const isFocused = useIsFocused();
  const isCovered = useRideNoticeStore((state) => state.notice !== null);
  const isSeen = useAppActive() && isFocused && !isCovered;
  return (
    <HeaderToast
      visible={isSeen && change !== null}
      ticket={change?.ticket}
      duration={6_000}
      onHide={() => opened.set({ dropoffChange: null })}
    >
      <LocationPin />
      <AnnouncedText numberOfLines={3} style={styles.text}>
        Khách đã đổi <Text style={styles.what}>điểm đến:</Text>
        {`\n${change?.address?.trim() || 'điểm mới'}`}
      </AnnouncedText>
    </HeaderToast>
  );
}

const styles = StyleSheet.create({
  text: { ...APP_TEXT.body, flexShrink: 1, color: COLORS.warningText },
  what: { fontWeight: FONT_WEIGHT.bold },
});
