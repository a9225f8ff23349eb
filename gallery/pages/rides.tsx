/*
 * Displays the parts that describe a ride: status badges, map pins, addresses, arrival times,
 * driver identity and notices. Most samples are fixed props, with a short and a long set of
 * addresses to compare layouts. Two pieces are live: a TripCard counts presses of its details
 * button, and the Notices buttons send a message to the shared notice store. The notice host is
 * mounted next to the navigator instead of inside the screen.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { LocationPin } from '@/rides/display/LocationPin';
import { RideNoticeHost } from '@/rides/display/RideNoticeHost';
import { RiderDriverIdentity } from '@/rides/display/RiderDriverIdentity';
import { STATUS_META, StatusBadge } from '@/rides/display/StatusBadge';
import { TripDetailsButton } from '@/rides/display/TripDetailsButton';
import { TripEtaInfo } from '@/rides/display/TripEtaInfo';
import { TripRouteAddresses } from '@/rides/display/TripRouteAddresses';
import { type RideNotice, useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import type { RideStatus } from '@/rides/record/ride';
import { Button } from '@/ui/controls/Button';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { GalleryNavigator } from '../GalleryNavigator';
import { Group, Groups } from '../Group';

export default function RidesPage() {
  // No props connect the host with the buttons deep inside Rides; those buttons write to the
  // notice store and hold no reference to the host.
  return (
    <>
      <GalleryNavigator title="Chuyến đi" screen={Rides} />
      <RideNoticeHost />
    </>
  );
}

/**
 * Taken from the badge table, so a status added there gets its sample automatically. The order on
 * screen is the order of the table's keys.
 */
const STATUSES = Object.keys(STATUS_META) as RideStatus[];

const SHORT = { pickupAddress: '1 Lê Lợi, Quận 1', dropoffAddress: 'Sân bay Tân Sơn Nhất, Tân Bình' };
/**
 * Has an intermediate stop, which SHORT lacks, so the two cover a route with three addresses and
 * one with two. The length of the texts shows the effect of numberOfLines.
 */
const LONG = {
  pickupAddress:
    'Cổng số 3, Chung cư Hoàng Anh Gia Lai 3 (New Saigon), 121 Nguyễn Hữu Thọ, Xã Phước Kiển, Huyện Nhà Bè, Thành phố Hồ Chí Minh',
  intermediateDestinationAddress:
    'Trung tâm thương mại Vạn Hạnh Mall, 11 Đường Sư Vạn Hạnh, Phường 12, Quận 10, Thành phố Hồ Chí Minh, Việt Nam',
  dropoffAddress:
    'Khoa Khám bệnh theo yêu cầu, Bệnh viện Đại học Y Dược Thành phố Hồ Chí Minh, 215 Hồng Bàng, Phường 11, Quận 5',
};

/**
 * Base driver for the samples. One copy overrides the name and sets likeCount to 0 while keeping
 * id and plate; another sample passes an id alone, to show the view without name, plate or likes.
 */
const driver = { id: 'driver-1', name: 'Trần Văn Bình', licensePlate: '59X3-123.45', likeCount: 128 };
const longName = 'Nguyễn Hoàng Phương Thảo Nguyên Công Tằng Tôn Nữ';
/**
 * Converts hours to milliseconds and adds them to the present. 26.5 hours is 95,400,000 ms, or one
 * day, two hours and thirty minutes ahead. It is called while Rides renders, so the scheduled
 * samples stay in the future whenever the page is opened; a fixed date would pass.
 */
const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000);

function Rides() {
  // Besides the table's statuses, the first group has an ARRIVED badge with its own label and a
  // PAUSED value forced past the type check by a cast. The pins cover combinations of kind and
  // number, including neither and both.
  return (
    <Groups>
      <Group title="Trạng thái">
        <View style={styles.row}>
          {STATUSES.map((status) => (
            <StatusBadge key={status} status={status} />
          ))}
          <StatusBadge status="ARRIVED" label="Tài xế đã đến" />
          <StatusBadge status={'PAUSED' as RideStatus} />
        </View>
      </Group>
      <Group title="Điểm trên bản đồ">
        <View style={styles.row}>
          <LocationPin kind="pickup" />
          <LocationPin />
          <LocationPin number={1} />
          <LocationPin number={2} />
          <LocationPin kind="pickup" number={2} />
        </View>
      </Group>
      <Group title="Địa chỉ">
        <TripCard status="COMPLETED">
          <TripRouteAddresses ride={SHORT} />
        </TripCard>
        <TripCard status="ARRIVED_DROPOFF">
          <TripRouteAddresses ride={LONG} />
        </TripCard>
        <TripCard status="RESERVED">
          <TripRouteAddresses ride={LONG} compact numberOfLines={1} />
        </TripCard>
        <TripRouteAddresses ride={LONG} destinationsOnly numberOfLines={2} />
        <TripRouteAddresses ride={SHORT} showIcons={false} addressStyle={{ color: COLORS.muted }} />
      </Group>
      <Group title="Thời gian đến">
        <TripEtaInfo variant="route" etaMin={4.6} target="pickup" />
        <TripEtaInfo variant="route" etaMin={25} compact />
        <TripEtaInfo variant="scheduled" scheduledAt={inHours(26.5)} />
        <TripEtaInfo variant="scheduled" scheduledAt={inHours(76)} compact />
      </Group>
      <Group title="Tài xế">
        <RiderDriverIdentity driver={driver} token={null} vehicleLabel="Xe máy" />
        <RiderDriverIdentity
          driver={{ ...driver, name: longName, likeCount: 0 }}
          token={null}
          vehicleLabel="Điện 6 khách"
        />
        <RiderDriverIdentity driver={{ id: 'driver-2' }} token={null} compact />
      </Group>
      <Group title="Thông báo">
        <Notices />
      </Group>
    </Groups>
  );
}

function TripCard({ status, children }: { status: RideStatus; children: React.ReactNode }) {
  // Belongs to one card, so pressing the button on one leaves the counts of the others alone.
  const [presses, setPresses] = useState(0);
  // The count is tested with "> 0" because React Native would try to render a bare 0 outside a
  // Text element, which is an error. The line therefore appears after the first press.
  return (
    <View style={[APP_SURFACE.card, styles.card]}>
      <View style={styles.cardHead}>
        <StatusBadge status={status} />
        <TripDetailsButton onPress={() => setPresses(presses + 1)} />
      </View>
      {children}
      {presses > 0 && <Text>Đã mở {presses} lần</Text>}
    </View>
  );
}

/**
 * The key is left out of the type because it is added when the notice is sent. The variants must
 * stay distinct, since Notices uses them as React keys for its buttons.
 */
const NOTICES: Omit<RideNotice, 'key'>[] = [
  { variant: 'warning', message: 'Các bác tài đang bận mong bạn vui lòng thử lại sau ít phút' },
  { variant: 'success', message: 'Đã nhận chuyến.' },
  { variant: 'info', message: 'Chuyến đã hết thời gian nhận.' },
];

function Notices() {
  // Selects the show function alone, so other changes in the store do not cause this component to
  // render again.
  const show = useRideNoticeStore((state) => state.show);
  // The key comes from the time of the press and not of the render, so sending the same message
  // again later gives it a new key and makes it a separate notice. Two presses within one
  // millisecond would share a key.
  return NOTICES.map((notice) => (
    <Button
      key={notice.variant}
      variant="outline"
      title={notice.message}
      onPress={() => show({ ...notice, key: `${Date.now()}` })}
    />
  ));
}

/**
 * The badge and pin rows wrap, so a growing list of statuses continues on a new line. The card
 * head does not wrap and pushes the badge and the button to opposite ends.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  card: { gap: 12, padding: 14 },
  cardHead: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
});
