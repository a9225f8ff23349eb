/*
 * Shows content cards and picture components side by side with fixed sample text. The page
 * component hands Images to GalleryNavigator as the screen to show. Images keeps no state: two
 * bundled pictures and one long sentence feed the samples, and neighbours differ through props
 * such as compact or appearance.
 */
import { StyleSheet, View } from 'react-native';
import { BrandHero } from '@/ui/images/BrandHero';
import { PublicAssetImage } from '@/ui/images/PublicAssetImage';
import { UiHero } from '@/ui/images/UiHero';
import { GalleryNavigator } from '../GalleryNavigator';
import { Group, Groups } from '../Group';

export default function ImagesPage() {
  return <GalleryNavigator title="Nội dung và hình ảnh" screen={Images} />;
}

const bike = require('../../assets/home/bike.webp');
const car = require('../../assets/home/car.webp');
const LONG = 'Đặt xe trước cho sân bay, bến xe hoặc bệnh viện; tài xế đến đúng giờ, giá không đổi khi trời mưa.';

function Images() {
  // The UiHero sample brings its own title, subtitle and picture as fallbacks for its slot. Its
  // formatter adds an exclamation mark to the subtitle it is given, so "Chào" becomes "Chào!".
  return (
    <Groups>
      <Group title="Thẻ nội dung">
        <BrandHero title="Sẵn sàng nhận chuyến" subtitle="Bật trực tuyến để nhận chuyến gần bạn." illustration={bike} />
        <BrandHero title="Đi đâu cũng có xe, kể cả đêm muộn và ngày mưa" subtitle={LONG} illustration={car} />
        <BrandHero title="Chào buổi sáng" subtitle="Hôm nay bạn đã đi 3 chuyến." illustration={bike} compact />
        <BrandHero title="Mời bạn, cùng nhận thưởng" subtitle={LONG} illustration={car} appearance="inverse" />
        <BrandHero title="Chỉ có một dòng chữ" compact />
      </Group>
      <Group title="Chưa có nội dung từ máy chủ">
        <UiHero
          slot="DRIVER_HOME_HERO"
          fallbackTitle="Chào mừng bạn trở lại"
          fallbackSubtitle="Chúc bạn một ngày nhiều chuyến"
          fallbackIllustration={bike}
          formatSubtitle={(subtitle) => `${subtitle}!`}
        />
      </Group>
      <Group title="Ảnh công khai, và ảnh thay thế">
        <View style={styles.row}>
          <PublicAssetImage source={car} style={styles.picture} resizeMode="contain" />
          <PublicAssetImage
            source={{ uri: 'https://api.zuvo.example/uploads/vehicle-catalog/missing.png' }}
            fallbackSource={bike}
            style={styles.picture}
            resizeMode="contain"
          />
        </View>
      </Group>
    </Groups>
  );
}

/**
 * Both pictures get the same 96 by 96 box. With contain the whole image is fitted inside, so a
 * wide picture leaves empty bands instead of being cropped.
 */
const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: 12 }, picture: { width: 96, height: 96 } });
