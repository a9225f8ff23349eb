/*
 * Lays out the rider interface parts in groups: headers, bottom menu, glyphs, icon tiles, list
 * rows, empty lists and loading states. Rider keeps no state and its callbacks do nothing, so what
 * appears depends on the props written here. The glyph group is the exception to hand-written
 * samples: it is generated from the glyph table. The menu entries are built by a small helper and
 * then extended with a badge or an active mark.
 */
import { StyleSheet, Text, View } from 'react-native';
import { AppIcon } from '@/ui/controls/AppIcon';
import { EmptyState } from '@/ui/controls/EmptyState';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { MotorbikeIcon } from '@/ui/controls/MotorbikeIcon';
import { HomeBottomMenu } from '@/ui/rider/HomeBottomMenu';
import { HomeScreenHeader } from '@/ui/rider/HomeScreenHeader';
import { RIDER_UI, RiderGlyph, type RiderGlyphName, RiderIconTile } from '@/ui/rider/RiderGlyph';
import { RiderPageHeader } from '@/ui/rider/RiderPageHeader';
import { RiderPageRow } from '@/ui/rider/RiderPageRow';
import { RiderSectionHeading } from '@/ui/rider/RiderSectionHeading';
import { RiderTabHeader } from '@/ui/rider/RiderTabHeader';
import { RIDER_GLYPHS } from '@/ui/rider/riderGlyphs';
import { COLORS } from '@/ui/theme/tokens';
import { GalleryNavigator } from '../GalleryNavigator';
import { Group, Groups } from '../Group';

export default function RiderPage() {
  return <GalleryNavigator title="Khách hàng" screen={Rider} />;
}

/**
 * Read from the table itself, so a glyph added there appears in the gallery without a change here.
 * Object.keys returns plain strings, and the cast gives them back the name type that RiderGlyph
 * expects.
 */
const GLYPHS = Object.keys(RIDER_GLYPHS) as RiderGlyphName[];
/**
 * One shared handler for the samples. Leaving a handler out is a different case from passing this
 * one: the last list row has no onPress, and the headers differ in which handlers they receive.
 */
const nothing = () => {};
/**
 * Builds a menu entry from a label and a glyph name. The label doubles as the key, so two entries
 * in one menu must not share a label. The result has neither badge nor active mark; the caller
 * spreads it and adds them, as with badge 7 on "Tin tức".
 */
const menuItem = (label: string, icon: RiderGlyphName) => ({
  key: label,
  label,
  iconNode: <RiderGlyph name={icon} size={18} />,
  onPress: nothing,
});

/**
 * A plain function of constants: pressing something here changes nothing on the page. To show
 * another state, add another sample with different props.
 */
function Rider() {
  // Neighbouring samples vary a few props at a time. The unread counts 0, 3 and 250 cover none, a
  // single digit and a number too long for a small badge, and the long titles test how text fits.
  // Glyphs are drawn twice, at their default size and at 48 in the ink colour. The last group
  // walks through loading, failed with its own text, and failed while a retry is running.
  return (
    <Groups>
      <Group title="Đầu trang">
        <RiderTabHeader unread={0} onNotifications={nothing} onQrPress={nothing} />
        <RiderTabHeader unread={250} onNotifications={nothing} onMessages={nothing} />
        <HomeScreenHeader onMenuPress={nothing} onReferralQrPress={nothing}>
          <Text style={styles.headerText}>Đang nhận chuyến</Text>
        </HomeScreenHeader>
        <RiderPageHeader onMessages={nothing} onNotifications={nothing} unread={3} />
        <RiderPageHeader title="Lịch sử chuyến đi và đơn giao hàng" onBack={nothing} onNotifications={nothing} />
      </Group>
      <Group title="Thanh dưới">
        <HomeBottomMenu
          items={[
            { ...menuItem('Trang chủ', 'home'), active: true },
            { ...menuItem('Tin tức', 'newspaper-outline'), badge: 7 },
            { ...menuItem('Hoạt động', 'time-outline'), badge: 250 },
            menuItem('Tài khoản', 'person-outline'),
          ]}
        />
      </Group>
      <Group title="Biểu tượng">
        <View style={styles.glyphs}>
          {GLYPHS.map((name) => (
            <View key={name} style={styles.glyph}>
              <RiderGlyph name={name} />
              <RiderGlyph name={name} size={48} color={RIDER_UI.ink} />
              <Text style={styles.glyphName}>{name}</Text>
            </View>
          ))}
        </View>
      </Group>
      <Group title="Ô biểu tượng">
        <View style={styles.row}>
          <RiderIconTile icon="car" />
          <RiderIconTile icon="bike" size={50} color={RIDER_UI.green} background="#E9FBF4" />
          <AppIcon name="chatbubble-outline" container="soft" />
          <AppIcon name="person" container="neutral" containerSize={56} color={COLORS.muted} size={28} />
          <MotorbikeIcon color={COLORS.text} size={25} />
          <MotorbikeIcon color={COLORS.text} size={25} facing="front" />
          <MotorbikeIcon color={COLORS.primary} size={56} />
          <MotorbikeIcon color={COLORS.primary} size={56} facing="front" />
        </View>
      </Group>
      <Group title="Danh sách">
        <RiderSectionHeading title="Dịch vụ dành cho bạn" />
        <View>
          <RiderPageRow icon="person-outline" title="Thông tin cá nhân" reviewWarning onPress={nothing} />
          <RiderPageRow icon="document" title="Điều khoản sử dụng và chính sách bảo vệ dữ liệu cá nhân" link last />
        </View>
      </Group>
      <Group title="Danh sách trống">
        <EmptyState title="Chưa có chuyến đi" textOnly compact />
        <EmptyState title="Chưa có thông báo" description="Tin mới về chuyến đi và ưu đãi của bạn sẽ hiện ở đây." />
        <EmptyState title="Không tải được danh sách" icon="cloud-offline-outline" danger />
      </Group>
      <Group title="Chưa đọc được">
        <LoadingOrFailed failed={false} onRetry={nothing} />
        <LoadingOrFailed failed text="Chưa tải được danh sách." onRetry={nothing} />
        <LoadingOrFailed failed retrying onRetry={nothing} />
      </Group>
    </Groups>
  );
}

/**
 * Glyph cells have a fixed width of 100 and wrap with a gap of 8, so the number per row follows
 * the space available. In a row 360 wide, three cells take 316 and fit, while a fourth would need
 * 424 and moves to the next row. The fixed width also gives long glyph names a limit at which to
 * wrap, centred under their icon.
 */
const styles = StyleSheet.create({
  headerText: { color: COLORS.onPrimary, fontSize: 16, fontWeight: '600' },
  glyphs: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  glyph: { width: 100, alignItems: 'center', gap: 6, paddingVertical: 8 },
  glyphName: { fontSize: 11, color: COLORS.muted, textAlign: 'center' },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
});
