/*
 * Shows a fixed help text about adding a bank account for receiving money, with a way back and no
 * requests or state.
 */
import { useNavigation } from '@react-navigation/native';
import { StyleSheet, Text, View } from 'react-native';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';

/**
 * Each text is also the React key of its paragraph, so no two may be equal. The third step quotes
 * “Gửi duyệt”, the label that the documents form gives its send button; if that label changes,
 * this text has to change with it.
 */
const PARAGRAPHS = [
  '1. Mở ứng dụng ngân hàng, chọn mã QR nhận tiền của chính bạn. Lưu ảnh QR rõ nét, đủ bốn góc.',
  '2. Thêm ảnh QR, chọn đúng ngân hàng và nhập số tài khoản, tên chủ tài khoản đúng như trên ứng dụng ngân hàng. QR phải khớp đủ các thông tin này.',
  '3. Nhấn “Gửi duyệt”. Tam giác vàng cho biết thông tin đang chờ Admin kiểm tra. Dấu tích xanh xuất hiện khi Admin đã duyệt.',
  'Trong lúc chờ duyệt, bạn có thể xem thông tin đã gửi. Nếu Admin từ chối, đọc lý do, cập nhật rồi gửi lại. Tài khoản đã được duyệt trước đó được giữ đến khi bản mới được duyệt.',
  'Ngân hàng là thông tin bổ sung, không bắt buộc để sử dụng ứng dụng. Chỉ gửi QR nhận tiền; không gửi mật khẩu, mã PIN hoặc OTP.',
];

/**
 * The layout gets no onSubmit and no action label here, because there is nothing to send. Leaving
 * is a plain goBack without a question about unsaved entries.
 */
export function RiderBankHelpScreen() {
  const navigation = useNavigation();
  return (
    <AccountEditScreenLayout title="Hướng dẫn ngân hàng" onBack={() => navigation.goBack()}>
      <View style={styles.text}>
        <Text role="heading" style={APP_TEXT.heading}>
          Thêm hoặc cập nhật tài khoản nhận tiền
        </Text>
        {PARAGRAPHS.map((paragraph) => (
          <Text key={paragraph} style={APP_TEXT.body}>
            {paragraph}
          </Text>
        ))}
      </View>
    </AccountEditScreenLayout>
  );
}

const styles = StyleSheet.create({
  text: { gap: SPACING.md },
});
