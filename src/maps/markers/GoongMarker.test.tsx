import { expect, jest, test } from '@jest/globals';
import { render, screen, userEvent } from '@testing-library/react-native';
import { Text } from 'react-native';
import { GoongMarker } from './GoongMarker';

const market = { lat: 10.7725, lng: 106.698 };

test('the address beside a pin can be pressed where the screen lets it be changed', async () => {
  const onLabelPress = jest.fn();
  const pin = { id: 'a', coordinate: market, kind: 'dropoff', label: '12 Lê Lợi' } as const;
  const { rerender } = await render(<GoongMarker {...pin} onLabelPress={onLabelPress} />);
  await userEvent.press(screen.getByRole('button', { name: 'Sửa điểm đến: 12 Lê Lợi' }));
  expect(onLabelPress).toHaveBeenCalledTimes(1);

  await rerender(<GoongMarker {...pin} />);
  expect(screen.getByText('12 Lê Lợi')).toBeTruthy();
  expect(screen.queryByRole('button')).toBeNull();

  await rerender(
    <GoongMarker {...pin} onLabelPress={onLabelPress}>
      <Text>của riêng</Text>
    </GoongMarker>,
  );
  expect(screen.queryByText('12 Lê Lợi')).toBeNull();
});
