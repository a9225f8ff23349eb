import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { APP_TEXT } from '@/ui/theme/appTheme';

/** A page that lists groups of components. */
export function Groups({ children }: { children: ReactNode }) {
  return <ScrollView contentContainerStyle={styles.page}>{children}</ScrollView>;
}

export function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.group}>
      <Text style={APP_TEXT.heading}>{title}</Text>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ page: { padding: 16, gap: 28 }, group: { gap: 12 } });
