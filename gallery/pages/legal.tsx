/*
 * Renders one consent step in four variants that share a single accepted flag. Legal builds one
 * set of props from that flag and spreads it into the four steps, so toggling one variant changes
 * the other three as well. The flag starts as false and is lost when the screen unmounts.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { PUBLIC_WEB_LINKS } from '@/legal/publicLinks';
import { RegistrationLegalStep } from '@/legal/RegistrationLegalStep';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { GalleryNavigator } from '../GalleryNavigator';

const LINKS = [
  { label: 'Điều khoản sử dụng', url: PUBLIC_WEB_LINKS.riderTerms },
  { label: 'Chính sách quyền riêng tư', url: PUBLIC_WEB_LINKS.riderPrivacy },
];

export default function LegalPage() {
  return <GalleryNavigator title="Pháp lý" screen={Legal} />;
}

function Legal() {
  const [accepted, setAccepted] = useState(false);
  // Two variants set title before this spread, so a title added here would replace theirs.
  const row = {
    accepted,
    onToggle: () => setAccepted(!accepted),
    acceptanceLabel: 'Tôi đồng ý với Điều khoản sử dụng và Chính sách quyền riêng tư của zuvo.',
    links: LINKS,
  };
  return (
    <KeyboardForm contentContainerStyle={styles.page}>
      <RegistrationLegalStep flat {...row} />
      <RegistrationLegalStep flat {...row} error errorMessage="Vui lòng đồng ý với điều khoản để đăng ký." />
      <RegistrationLegalStep title="Chính sách quyền riêng tư — Tài xế" {...row} />
      <RegistrationLegalStep title="Tiếp tục đăng nhập" flat {...row} />
    </KeyboardForm>
  );
}

const styles = StyleSheet.create({ page: { padding: 16 } });
