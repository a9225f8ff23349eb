/*
 * Lays out the form controls in their various states inside one scrolling KeyboardForm. Fields
 * that can be typed in take their value and handler from field, which keeps all texts in one
 * record; the others get a fixed value to hold a state such as error, success or read-only. The
 * button at the end does not validate: it sends a scroll request that leads to the anchor around
 * the vehicle section. The choices below that anchor keep their own state.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { ClearTextButton } from '@/ui/controls/ClearTextButton';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { FormField } from '@/ui/forms/FormField';
import { Input } from '@/ui/forms/Input';
import { type FormScrollRequest, KeyboardForm, KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { AccountEditHeading, KycSectionCard } from '@/ui/forms/KycSectionCard';
import { RegistrationChoices } from '@/ui/forms/RegistrationChoices';
import { GalleryNavigator } from '../GalleryNavigator';

/**
 * Each label is also the React key and the key of its text in the record, so no label may occur
 * twice in this list.
 */
const FILLED_IN = [
  'Họ và tên',
  'Số điện thoại',
  'Email',
  'Địa chỉ thường trú',
  'Biển số xe',
  'Hãng xe',
  'Số tài khoản ngân hàng',
  'Tên chủ tài khoản',
  'Mã giới thiệu',
  'Ghi chú cho bộ phận duyệt hồ sơ',
];

export default function FormsPage() {
  return <GalleryNavigator title="Biểu mẫu" screen={Forms} />;
}

function Forms() {
  // Keyed by label; two fields with the same key would show the same text. That is why the phone
  // field of the account part uses 'account phone' instead of its label, which the list above
  // already has.
  const [texts, setTexts] = useState<Record<string, string>>({});
  const [scrollRequest, setScrollRequest] = useState<FormScrollRequest>();
  // Gives the props that tie an input to its entry. A label without an entry yields an empty
  // string, so the input is controlled from its first render.
  const field = (label: string) => ({
    value: texts[label] ?? '',
    // Copies the other texts before replacing one, as the setter swaps the whole record. The clear
    // button uses this same handler with an empty string.
    onChangeText: (text: string) => setTexts({ ...texts, [label]: text }),
  });
  // The target stays the same on every press, so the growing number is what tells one request from
  // the next: the first press sends 1, the second 2. The target must equal the id of the
  // KeyboardFormAnchor.
  const showErrors = () => setScrollRequest({ target: 'vehicle', requestId: (scrollRequest?.requestId ?? 0) + 1 });

  return (
    <KeyboardForm contentContainerStyle={styles.page} scrollRequest={scrollRequest}>
      <KycSectionCard title="Hồ sơ đăng ký" completed>
        {FILLED_IN.map((label) => (
          <Input key={label} label={label} required {...field(label)} />
        ))}
      </KycSectionCard>

      <KycSectionCard title="Trạng thái của ô nhập">
        <Input
          label="Tìm địa chỉ"
          placeholder="Số nhà, tên đường"
          {...field('Tìm địa chỉ')}
          rightAccessory={<ClearTextButton onPress={() => field('Tìm địa chỉ').onChangeText('')} />}
        />
        <Input label="Email" value="phuong.thao@" error="Email không hợp lệ. Vui lòng kiểm tra lại địa chỉ email." />
        <Input label="Biển số xe" value="59A1-234.56" success />
        <Input label="Mã số thuế" value="" hint="Không bắt buộc. Dùng khi bạn cần hoá đơn cho chuyến đi." />
        <Input label="Họ và tên" value="Nguyễn Thị Phương Thảo" editable={false} />
        <Input label="Mô tả sự cố" multiline value="Tài xế gọi nhưng tôi không nghe máy vì trời mưa lớn." />
        <FormField label="Số điện thoại" required value="0912 345 678" keyboardType="phone-pad" />
        <FormField label="Tên hiển thị" value="" placeholder="Tên tài xế sẽ thấy" error="Nhập tên hiển thị." />
        <FormField label="Địa chỉ tạm trú" value="12 Nguyễn Thị Minh Khai, phường Đa Kao" />
      </KycSectionCard>

      <KeyboardFormAnchor id="vehicle">
        <KycSectionCard title="Phương tiện" flat>
          <View style={styles.fields}>
            <Choices />
          </View>
        </KycSectionCard>
      </KeyboardFormAnchor>

      <AccountEditHeading title="Sửa thông tin liên hệ" required />
      <View style={styles.fields}>
        <AccountEditTextField label="Số điện thoại" prefix="+84" required {...field('account phone')} />
        <AccountEditTextField label="Ngày sinh" date {...field('Ngày sinh')} maximumDate="2008-12-31" />
        <AccountEditTextField label="Địa chỉ thường trú" value="12 Nguyễn Thị Minh Khai" />
        <AccountEditTextField label="Số căn cước công dân" value="0790" error="Số căn cước gồm 12 chữ số." />
        <AccountEditTextField label="Lý do thay đổi" multiline value="" placeholder="Vì sao bạn đổi số điện thoại?" />
      </View>
      <Button title="Xem mục còn thiếu" modern onPress={showErrors} />
    </KeyboardForm>
  );
}

/**
 * The label doubles as the key, so the chosen value is the visible text itself, such as 'Xăng'.
 */
const options = (...labels: string[]) => labels.map((label) => ({ key: label, label }));

function Choices() {
  // All five groups share this one value. Since no label occurs in two groups, choosing 'Nam'
  // after 'Xăng' leaves the fuel group with a value that matches none of its options.
  const [chosen, setChosen] = useState<string | null>(null);
  // Null until the first choice, so every group starts with nothing chosen.
  const choice = { value: chosen, onChange: setChosen };
  return (
    <>
      <RegistrationChoices label="Loại tài xế" options={options('Xe máy', 'Ô tô')} {...choice} />
      <RegistrationChoices
        label="Nhiên liệu"
        stacked
        options={options('Xăng', 'Điện', 'Hybrid xăng điện', 'Dầu')}
        {...choice}
        error="Chọn loại nhiên liệu."
      />
      <RegistrationChoices label="Số chỗ" compact options={options('4 chỗ', '5 chỗ', '6 chỗ', '7 chỗ')} {...choice} />
      <RegistrationChoices label="Giới tính" stacked singleRow options={options('Nam', 'Nữ', 'Khác')} {...choice} />
      <RegistrationChoices
        label="Khu vực"
        required={false}
        disabled
        options={options('Nội thành', 'Ngoại thành')}
        {...choice}
      />
    </>
  );
}

const styles = StyleSheet.create({ page: { padding: 16 }, fields: { gap: 14, marginBottom: 16 } });
