import { type ComponentProps, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { ProfilePicture } from '@/account/profile/ProfilePicture';
import { EmergencyContactField } from '@/account/review/EmergencyContactField';
import { AccordionGroup } from '@/ui/account/AccordionGroup';
import { AccountDetailsAccordion } from '@/ui/account/AccountDetailsAccordion';
import { AccountEditModalLayout } from '@/ui/account/AccountEditModalLayout';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { AccountNavigationCard, AccountNavigationRow } from '@/ui/account/AccountNavigationRow';
import {
  ACCOUNT_PROFILE_CARD_STYLE,
  ACCOUNT_PROFILE_HEADING_STYLE,
  AccountProfileSection,
} from '@/ui/account/AccountProfileSection';
import { ContentSection } from '@/ui/account/ContentSection';
import { InlineEditableProfileRow } from '@/ui/account/InlineEditableProfileRow';
import { DRIVER_REGISTRATION_WARNING_LABEL, PROFILE_VERIFICATION } from '@/ui/account/profileStatus';
import { AppModal } from '@/ui/controls/AppModal';
import { Button } from '@/ui/controls/Button';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { GalleryNavigator } from '../GalleryNavigator';
import { Group, Groups } from '../Group';

export default function AccountPage() {
  return <GalleryNavigator title="Tài khoản" screen={Account} />;
}

const STATUSES = Object.keys(PROFILE_VERIFICATION) as (keyof typeof PROFILE_VERIFICATION)[];
const ADDRESS = 'Số 12 đường Nguyễn Thị Minh Khai, phường Đa Kao, Quận 1, Thành phố Hồ Chí Minh';

function Account() {
  return (
    <Groups>
      <Group title="Thông tin cá nhân">
        <View style={ACCOUNT_PROFILE_CARD_STYLE}>
          <Text style={ACCOUNT_PROFILE_HEADING_STYLE}>Thông tin cơ bản</Text>
          <AccountProfileSection presentation="plain">
            <CardRow label="Họ và tên" value="Nguyễn Hoàng Thảo Vy" required />
            <CardRow label="Số điện thoại" value="0901 234 567" pendingValue="0987 654 321" />
            <CardRow label="E-mail" value="thaovy.nguyenhoang@example.com" verificationStatus="changed" />
            <CardRow label="Người liên hệ khẩn cấp" verificationStatus="missing" emptyValueLabel="—" />
            <CardRow label="Ngày sinh" value="02/03/1995" editDisabled last />
          </AccountProfileSection>
        </View>
      </Group>
      <Group title="Trạng thái xét duyệt">
        <AccountProfileSection>
          {STATUSES.map((status) => (
            <InlineEditableProfileRow
              key={status}
              label={PROFILE_VERIFICATION[status].caption}
              value="0123 456"
              verificationStatus={status}
              reviewCaption
              editable
              editPresentation="modal"
            />
          ))}
          <InlineEditableProfileRow label="Địa chỉ thường trú" value={ADDRESS} verificationStatus="rejected" />
          <InlineEditableProfileRow label="Mã số thuế" error="Mã số thuế có 10 hoặc 13 chữ số." compact last />
        </AccountProfileSection>
      </Group>
      <Group title="Sửa tại chỗ">
        <InlineRows />
      </Group>
      <Group title="Lối vào">
        <ContentSection modern title="Tài khoản của tôi">
          <AccountNavigationRow modern icon="mail-outline" title="Hộp thư" badge={128} onPress={() => {}} />
          <AccountNavigationRow
            modern
            icon="settings-outline"
            title="Cài đặt hồ sơ đăng ký và giấy tờ xe của bạn"
            badge={3}
            reviewWarning
            reviewWarningLabel={DRIVER_REGISTRATION_WARNING_LABEL}
            onPress={() => {}}
          />
          <AccountNavigationRow modern icon="wallet-outline" title="Ví" disabled onPress={() => {}} last />
        </ContentSection>
        <ContentSection>
          <AccountNavigationRow icon="person-outline" title="Thông tin cá nhân" reviewWarning onPress={() => {}} />
          <AccountNavigationRow icon="globe-outline" title="Điều khoản" presentation="plain" onPress={() => {}} last />
        </ContentSection>
        <AccountNavigationCard icon="log-out-outline" title="Đăng xuất" onPress={() => {}} />
      </Group>
      <Group title="Mở từng mục">
        <AccordionGroup>
          <AccountDetailsAccordion title="Quyền lợi của tài xế" icon="gift-outline">
            <Text style={APP_TEXT.body}>{ADDRESS}</Text>
          </AccountDetailsAccordion>
          <AccountDetailsAccordion title="Bảo hiểm tai nạn trong suốt hành trình" icon="shield-checkmark-outline">
            <Text style={APP_TEXT.body}>{ADDRESS}</Text>
          </AccountDetailsAccordion>
        </AccordionGroup>
      </Group>
      <Group title="Người liên hệ khẩn cấp">
        <EmergencyContact />
      </Group>
      <Group title="Chưa có ảnh đại diện">
        <ProfilePicture picture={{ source: null, onError() {} }} name="Ánh" size={64} />
      </Group>
      <Group title="Khung sửa">
        <EditFrames />
      </Group>
    </Groups>
  );
}

function CardRow(props: ComponentProps<typeof InlineEditableProfileRow>) {
  return (
    <InlineEditableProfileRow {...props} personalCard compact editable editPresentation="modal" onEdit={() => {}} />
  );
}

function InlineRows() {
  const [editing, setEditing] = useState<string | null>('Ghi chú');
  const [drafts, setDrafts] = useState<Record<string, string>>({
    'Biển số xe': '59X3-123.45',
    'Ngày cấp': '01/02/2020',
  });
  return (
    <AccountProfileSection>
      {['Biển số xe', 'Ngày cấp', 'Ghi chú'].map((label) => (
        <InlineEditableProfileRow
          key={label}
          label={label}
          value={drafts[label]}
          draftValue={drafts[label]}
          date={label === 'Ngày cấp'}
          editable
          editing={editing === label}
          error={editing === label && !drafts[label] ? 'Chưa có nội dung.' : null}
          onEdit={() => setEditing(editing === label ? null : label)}
          onChangeText={(text) => setDrafts({ ...drafts, [label]: text })}
        />
      ))}
    </AccountProfileSection>
  );
}

function EmergencyContact() {
  const [contact, setContact] = useState({ emergencyName: '', emergencyPhone: '0912345678' });
  const nameError = contact.emergencyName ? undefined : 'Nhập tên người liên hệ.';
  return <EmergencyContactField value={contact} onChange={setContact} nameError={nameError} required />;
}

function EditFrames() {
  const [open, setOpen] = useState<'screen' | 'dialog' | null>(null);
  const [name, setName] = useState('Nguyễn Hoàng Thảo Vy');
  const [busy, setBusy] = useState(false);
  const close = () => setOpen(null);
  const save = () => {
    setBusy(true);
    setTimeout(() => {
      setBusy(false);
      close();
    }, 1500);
  };
  const field = <AccountEditTextField label="Họ và tên" value={name} onChangeText={setName} required />;
  return (
    <View style={styles.buttons}>
      <Button title="Sửa toàn màn hình" variant="outline" onPress={() => setOpen('screen')} />
      <Button title="Sửa trong hộp thoại" variant="outline" onPress={() => setOpen('dialog')} />
      <AppModal visible={open === 'screen'} onRequestClose={close}>
        <AccountEditScreenLayout
          title="Thông tin cá nhân"
          contentHeading="Tên hiển thị với tài xế"
          onBack={close}
          onHelp={() => {}}
          onCancel={close}
          actionLabel="Lưu thay đổi"
          busy={busy}
          onSubmit={save}
        >
          {field}
        </AccountEditScreenLayout>
      </AppModal>
      <AccountEditModalLayout
        visible={open === 'dialog'}
        title="Tên hiển thị với tài xế"
        error={name ? null : 'Chưa nhập họ và tên.'}
        busy={busy}
        disabled={!name}
        onCancel={close}
        onSubmit={save}
      >
        {field}
      </AccountEditModalLayout>
    </View>
  );
}

const styles = StyleSheet.create({ buttons: { gap: 12 } });
