import { ScrollView, StyleSheet } from 'react-native';
import { AdaptiveScreen } from '@/ui/theme/AdaptiveScreen';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { BlockedContactsList } from './BlockedContactsList';

export function BlockedContactsScreen() {
  return (
    <AdaptiveScreen>
      <ScrollView contentContainerStyle={styles.content}>
        <BlockedContactsList />
      </ScrollView>
    </AdaptiveScreen>
  );
}

const styles = StyleSheet.create({ content: { ...SCREEN_CONTENT_STYLE, flexGrow: 1 } });
