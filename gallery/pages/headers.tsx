/*
 * Shows the header parts with short and long titles, with and without controls, on the grounds
 * they are meant for. The back and action elements are built once and handed to several headers,
 * so the rows differ only in title and options. Nothing here reacts to a press: the icons are
 * plain views and the top bars get empty handlers.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { AppIcon } from '@/ui/controls/AppIcon';
import { BackChevronIcon } from '@/ui/headers/BackChevronIcon';
import { BookingTopBar } from '@/ui/headers/BookingTopBar';
import { BrandLogo } from '@/ui/headers/BrandLogo';
import { BRAND_LOGO_SIZE } from '@/ui/headers/brand';
import { HeaderTitleRow } from '@/ui/headers/HeaderTitleRow';
import { PlainScreenHeader } from '@/ui/headers/PlainScreenHeader';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SCREEN_HEADER_BACK_STYLE, SCREEN_HEADER_CONTROL_STYLE } from '@/ui/theme/screenLayout';
import { COLORS } from '@/ui/theme/tokens';
import { GalleryNavigator } from '../GalleryNavigator';

/**
 * Long enough to test wrapping and cutting off; the navigator's own header gets it too, next to
 * the plain headers in the page.
 */
const LONG_TITLE = 'Thông tin phương tiện và giấy tờ đăng ký của tài xế hợp tác tại Thành phố Hồ Chí Minh';

export default function HeadersPage() {
  return <GalleryNavigator title={LONG_TITLE} screen={Headers} />;
}

function Headers() {
  // One element can be drawn in several headers because it holds no state. Its icon has the
  // light-on-primary colour, so it needs a coloured header behind it.
  const back = (
    <View style={SCREEN_HEADER_BACK_STYLE}>
      <BackChevronIcon size={24} color={COLORS.onPrimary} edgeAligned />
    </View>
  );
  // Two controls side by side, which leave less width for the title than the headers with only a
  // back icon.
  const actions = (
    <>
      <View style={SCREEN_HEADER_CONTROL_STYLE}>
        <AppIcon name="call-outline" color={COLORS.onPrimary} />
      </View>
      <View style={SCREEN_HEADER_CONTROL_STYLE}>
        <AppIcon name="ellipsis-vertical" color={COLORS.onPrimary} />
      </View>
    </>
  );

  // The long title comes twice: with actions and free to wrap, then on a single line with a
  // limited content width. The logos are drawn from the entries of BRAND_LOGO_SIZE, so a size
  // added there appears here by itself.
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <PlainScreenHeader title="Tin nhắn" left={back} />
      <PlainScreenHeader title="Nguyễn Thị Phương Thảo" left={back} right={actions} />
      <PlainScreenHeader title={LONG_TITLE} left={back} right={actions} />
      <PlainScreenHeader title={LONG_TITLE} left={back} singleLineTitle contentMaxWidth={640} />
      <HeaderTitleRow title="Ví của tôi" titleColor={COLORS.text} subtitle="Cập nhật lúc 08:15" />

      <Text style={APP_TEXT.heading}>Trên bản đồ</Text>
      <View style={styles.map}>
        <BookingTopBar onBack={() => {}} onBrandPress={() => {}} />
        <BookingTopBar onBack={() => {}} showBrand={false} />
        <BookingTopBar onBack={() => {}} showBrand={false} presentation="rider" />
      </View>

      <Text style={APP_TEXT.heading}>Biểu trưng</Text>
      <View style={styles.logos}>
        {Object.entries(BRAND_LOGO_SIZE).map(([place, size]) => (
          <BrandLogo key={place} size={size} />
        ))}
      </View>
      <View style={[styles.logos, styles.band]}>
        <BrandLogo inverse />
        <BrandLogo inverse showRole />
      </View>
    </ScrollView>
  );
}

/**
 * The map is only a coloured ground behind the top bars. The band gives the inverse logos the
 * primary colour to stand out against.
 */
const styles = StyleSheet.create({
  page: { paddingVertical: 16, gap: 16 },
  map: { backgroundColor: '#C9D8C5', padding: 16, gap: 16 },
  logos: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12, padding: 16 },
  band: { backgroundColor: COLORS.primary },
});
