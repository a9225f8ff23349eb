import type { ComponentType } from 'react';
import { ScrollView, StyleSheet, Text } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { AlertHost } from '@/platform/AlertHost';

interface PagesContext {
  (file: string): { default: ComponentType };
  keys(): string[];
}

/** Every file of `pages` is one page, at `/?page=name`. The list of them is at `/`. */
const pages = (require as unknown as { context(folder: string): PagesContext }).context('./pages');

export function App() {
  const chosen = new URLSearchParams(window.location.search).get('page');
  const file = pages.keys().find((key) => nameOf(key) === chosen);
  if (!file) return <PageList />;
  const Page = pages(file).default;
  return (
    <SafeAreaProvider>
      <Page />
      <AlertHost />
    </SafeAreaProvider>
  );
}

function PageList() {
  return (
    <ScrollView contentContainerStyle={styles.list}>
      {pages.keys().map((key) => (
        <Text key={key} role="link" onPress={() => open(`?page=${nameOf(key)}`, '_self')} style={styles.link}>
          {nameOf(key)}
        </Text>
      ))}
    </ScrollView>
  );
}

const nameOf = (file: string) => file.replace(/^\.\/|\.tsx$/g, '');

const styles = StyleSheet.create({ list: { padding: 24, gap: 16 }, link: { fontSize: 18, color: '#0068FF' } });
