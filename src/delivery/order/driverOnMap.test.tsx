import { expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Profiler } from 'react';
import { serverDate } from '@/core/api/serverClock';
import { later, OnScreen } from '@/core/screen/testScreen';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import { testDevice } from '@/platform/testDevice';
import { aDelivery } from '../model/testDeliveries';
import { useDeliveryStore } from '../store/deliveryStore';
import { DeliveryOrderMap } from './DeliveryOrderMap';

test("a new position renders the rider's map once, and disappears after 30 seconds without another", async () => {
  jest.useFakeTimers();
  testDevice.reset();
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
  global.fetch = jest.fn(async () => {
    throw new TypeError('Network request failed');
  });
  const order = aDelivery({ status: 'ACCEPTED' });
  useDeliveryStore.setState({ active: order });
  let commits = 0;
  await render(
    <OnScreen>
      <Profiler id="map" onRender={() => void commits++}>
        <DeliveryOrderMap order={order} />
      </Profiler>
    </OnScreen>,
  );
  await fireEvent(screen.getByTestId('map-box'), 'layout', { nativeEvent: { layout: { width: 328, height: 265 } } });
  await later(2_000);

  const driver = () => screen.queryByTestId('marker-delivery-driver');
  const pictures = () => testDevice.records('cameraMoves').length;
  const driveTo = (lat: number) => {
    const observedAt = serverDate().toISOString();
    return act(async () =>
      useDeliveryStore.getState().moveDriver({ deliveryId: order.id, lat, lng: 106.7, observedAt }),
    );
  };
  expect(driver()).toBeNull();
  await driveTo(10.77);
  await later(2_000);
  expect(driver()).toBeTruthy();
  const framed = pictures();

  commits = 0;
  await driveTo(10.771);
  expect(commits).toBe(1);
  await later(28_000);
  expect(driver()).toBeTruthy();
  expect(pictures()).toBe(framed); // the map does not move under the rider

  await later(3_000);
  expect(driver()).toBeNull();
  expect(pictures()).toBe(framed + 1);
});
