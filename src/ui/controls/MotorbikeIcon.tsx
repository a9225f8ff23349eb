import { View } from 'react-native';
import Svg, { Path } from 'react-native-svg';

interface Props {
  size?: number;
  color: string;
  facing?: 'front' | 'side';
}

/** The motorbike of the driver app, seen from the side or from the front. It says nothing aloud. */
export function MotorbikeIcon({ size = 20, color, facing = 'side' }: Props) {
  const { box, shape } = facing === 'front' ? FRONT : SIDE;
  return (
    <View pointerEvents="none" aria-hidden importantForAccessibility="no-hide-descendants">
      <Svg width={size} height={size} viewBox={`0 0 ${box} ${box}`}>
        <Path d={shape} fill={color} fillRule="evenodd" />
      </Svg>
    </View>
  );
}

const FRONT = {
  box: 581.4,
  shape: [
    // the wheel, then handlebar, dome, neck and fairing in one outline, then the headlight
    'M238.425 427.125a51 51 0 0 1 102 0V530.4a51 51 0 0 1-102 0z',
    'M105.5 63.75H206A86.5 86.5 0 0 1 372.85 63.75H475.5a25.5 25.5 0 0 1 0 51H370Q360 150 338 166',
    'C400 195 440 290 457.725 455a42.075 42.075 0 0 1-42.075 46.075H379.95V428.4a90.525 90.525 0 0 0-181.05 0V501.075',
    'H165.75a42.075 42.075 0 0 1-42.075-46.075C140 290 180 195 243.5 166Q220 150 209 114.75H105.5a25.5 25.5 0 0 1 0-51z',
    'M238.425 90.525a51 51 0 1 0 102 0a51 51 0 1 0-102 0z',
  ].join(''),
};

const SIDE = {
  box: 24,
  shape: [
    'M1 16.5a4 4 0 1 0 8 0a4 4 0 1 0-8 0zM3.2 16.5a1.8 1.8 0 1 0 3.6 0a1.8 1.8 0 1 0-3.6 0z',
    'M15 16.5a4 4 0 1 0 8 0a4 4 0 1 0-8 0zM17.200 16.5a1.8 1.8 0 1 0 3.6 0a1.8 1.8 0 1 0-3.6 0z',
    'M13 4.500h3.200a1 1 0 0 1 .95.69L18.900 10.900l-1.900.65L15.500 6.500H13a1 1 0 0 1 0-2z',
    'M2.500 8.500H10a1 1 0 0 1 1 1c0 1.200 1 2 2.500 2h3.400l.4 1.400A5 5 0 0 0 14 16.500v.5H10.200a5 5 0 0 0-7.700-4.800z',
  ].join(''),
};
