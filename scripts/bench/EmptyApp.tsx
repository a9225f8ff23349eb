import { Text, View } from 'react-native';

/** What the tools alone cost: one text, built like the apps. */
export function App() {
  return (
    <View>
      <Text>Zuvo</Text>
    </View>
  );
}
