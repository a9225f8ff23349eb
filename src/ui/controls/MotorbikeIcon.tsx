import { View } from 'react-native';
import Svg, { Path } from 'react-native-svg';

interface Props {
  size?: number;
  color: string;
  facing?: 'front' | 'side';
}

/** The motorbike of the driver app, seen from the side or from the front. Screen readers skip it. */
export function MotorbikeIcon({ size = 20, color, facing = 'side' }: Props) {
  const { box, shape } = facing === 'front' ? FRONT : SIDE;
  return (
    <View pointerEvents="none" aria-hidden>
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
    // the wheels, then seat, floor, leg shield and handlebar in one outline
    'M3 18a3 3 0 1 0 6 0a3 3 0 1 0-6 0zM4.8 18a1.2 1.2 0 1 0 2.4 0a1.2 1.2 0 1 0-2.4 0z',
    'M16 18a3 3 0 1 0 6 0a3 3 0 1 0-6 0zM17.8 18a1.2 1.2 0 1 0 2.4 0a1.2 1.2 0 1 0-2.4 0z',
    'M13.8 4H17a1 1 0 0 1 .97.76l2 8.5A4.8 4.8 0 0 0 14.3 17.3H10a4.1 4.1 0 0 0-7.9-1.2',
    'C2 12.5 2.6 10.8 4 9h6.2a1 1 0 0 1 1 1c0 3 .9 5 2.8 5h.4c.5-1.7 1.5-2.9 2.9-3.7L16.2 6h-2.4a1 1 0 0 1 0-2z',
  ].join(''),
};
