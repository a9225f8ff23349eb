import { Text, View } from 'react-native';
import { TripDetailsButton } from '@/rides/display/TripDetailsButton';
import { tripSheetStyles } from '@/rides/tripSheet/tripSheetStyles';

export const SheetHeading = ({ title, onDetailsPress }: { title: string; onDetailsPress: () => void }) => (
  <View style={tripSheetStyles.heading}>
    <Text role="heading" style={tripSheetStyles.title}>
      {title}
    </Text>
    <TripDetailsButton onPress={onDetailsPress} />
  </View>
);
