import { Text, View } from 'react-native';
import { TripDetailsButton } from '@/rides/display/TripDetailsButton';
import { tripSheetStyles } from '@/rides/tripSheet/tripSheetStyles';

interface SheetHeadingProps {
  title: string;
  onDetailsPress?: () => void;
}

/** The heading of a ride's sheet, with the button that opens its details. */
export const SheetHeading = ({ title, onDetailsPress }: SheetHeadingProps) => (
  <View style={tripSheetStyles.heading}>
    <Text role="heading" style={tripSheetStyles.title}>
      {title}
    </Text>
    {onDetailsPress && <TripDetailsButton onPress={onDetailsPress} />}
  </View>
);
