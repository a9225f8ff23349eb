import { Text, View } from 'react-native';

/** One text, built like the apps. It shows the cost of the tools alone. */
export function App() {
  return (
    <View>
      <Text>Zuvo</Text>
    </View>
  );
}
