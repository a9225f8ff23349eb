/*
 * Stacks one scrollable account column: the logo, the name and phone of the signed-in profile, a
 * section of rows, and then whatever the caller adds beneath. The profile is read from the auth
 * store, while rows and children come ready-made from the page, so navigation and actions stay
 * with the caller.
 */
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useAuthStore } from '@/core/session/authStore';
import { formatVietnamPhone } from '@/core/text/vietnamPhone';
import { ContentSection } from '@/ui/account/ContentSection';
import { BrandLogo } from '@/ui/headers/BrandLogo';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';

interface Props {
  rows: ReactNode;
  /** The ways out. */
  children: ReactNode;
}

/** Until the account pages exist: who is signed in, where the account leads, and the ways out. */
export function AccountMatters({ rows, children }: Props) {
  // A missing profile does not break the layout: the name renders as an empty Text, and the phone
  // falls back to '' before it is formatted.
  const profile = useAuthStore((state) => state.profile);
  return (
    <ScrollView contentContainerStyle={styles.content}>
      <BrandLogo size={56} showRole />
      <View>
        <Text style={styles.name}>{profile?.name}</Text>
        <Text style={styles.phone}>{formatVietnamPhone(profile?.phone ?? '')}</Text>
      </View>
      <ContentSection modern>{rows}</ContentSection>
      {children}
    </ScrollView>
  );
}

/**
 * With flexGrow, short content fills the viewport and can be centred, while longer content may
 * still outgrow it and scroll.
 */
const styles = StyleSheet.create({
  content: { flexGrow: 1, justifyContent: 'center', gap: SPACING.lg, padding: SPACING.xxl },
  name: { ...APP_TEXT.heading, textAlign: 'center' },
  phone: { ...APP_TEXT.muted, textAlign: 'center' },
});
