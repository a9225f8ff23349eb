import { ScrollView, StyleSheet } from 'react-native';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { BlockedContactsList } from './BlockedContactsList';

export function BlockedContactsScreen() {
  return (
    <ScrollView contentContainerStyle={styles.content}>
      <BlockedContactsList />
    </ScrollView>
  );
}

const styles = StyleSheet.create({ content: { ...SCREEN_CONTENT_STYLE, flexGrow: 1 } });
