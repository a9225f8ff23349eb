import { useEffect, useMemo, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';
import { getActiveVehicleCatalog, subscribeVehicleCatalog } from '@/rides/vehicles/vehicleCatalog';
import { getInitialVehicleCatalog } from '@/rides/vehicles/vehicleCatalogCache';
import { sortCatalogBikesFirst } from '@/rides/vehicles/vehicleCategories';
import type { VehicleCatalogItem } from '@/rides/vehicles/vehicleItem';
import { Button } from '@/ui/controls/Button';
import { RegistrationChoices } from '@/ui/forms/RegistrationChoices';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { FARE_PREVIEW_SAMPLES } from './farePreviewSamples';
import { type SampleFares, useSampleFares } from './useSampleFares';
import { VehicleFareCard, wayText } from './VehicleFareCard';

const { routes, times } = FARE_PREVIEW_SAMPLES;

/** For testers: how the server prices a few sample trips. No other screen leads here. */
export function FarePreviewScreen() {
  const vehicles = useBookableVehicles();
  const fares = useSampleFares(vehicles);
  const [route, setRoute] = useState(routes[1]);
  const [time, setTime] = useState(times[0]);

  /** Forgets the prices, which belong to the trip chosen before. */
  const choose = <Sample extends { key: string }>(samples: readonly Sample[], set: (sample: Sample) => void) => {
    return (key: string) => {
      fares.forget();
      set(samples.find((sample) => sample.key === key) ?? samples[0]);
    };
  };
  const choices = { required: false, stacked: true, disabled: fares.busy };

  return (
    <ScrollView style={APP_SURFACE.page} contentContainerStyle={styles.content}>
      <Text style={APP_TEXT.body}>
        Gọi API thật <Text style={styles.path}>/rides/estimate-multi</Text> — cùng luồng BookingScreen. Dùng để xác minh
        giá hiển thị đúng trên mobile.
      </Text>
      <RegistrationChoices
        {...choices}
        label="Tuyến mẫu"
        options={routes}
        value={route.key}
        onChange={choose(routes, setRoute)}
      />
      <Text style={APP_TEXT.muted}>{route.hint}</Text>
      <RegistrationChoices
        {...choices}
        label="Giờ đón (surge)"
        options={times}
        value={time.key}
        onChange={choose(times, setTime)}
      />
      <Button
        modern
        title={fares.busy ? 'Đang tính…' : 'Tính giá'}
        loading={fares.busy}
        onPress={() => fares.calculate(route, time.hour)}
      />
      <Result vehicles={vehicles} fares={fares} />
    </ScrollView>
  );
}

function Result({
  vehicles,
  fares: { result, busy, hasFailed },
}: {
  vehicles: VehicleCatalogItem[];
  fares: SampleFares;
}) {
  if (!result) {
    if (busy) return <ActivityIndicator size="large" color={COLORS.primary} />;
    if (hasFailed) return null;
    return <Text style={APP_TEXT.muted}>Chọn tuyến và bấm Tính giá để xem breakdown từng loại xe.</Text>;
  }
  return (
    <>
      <View style={styles.card}>
        <Text style={APP_TEXT.heading}>Lộ trình tham khảo · {vehicles[0]?.label ?? 'xe đầu tiên'}</Text>
        <Text style={APP_TEXT.body}>{wayText(result)}</Text>
        <Text style={APP_TEXT.muted}>Nguồn: {result.routeSource === 'routing' ? 'Goong' : 'Đường chim bay'}</Text>
      </View>
      {vehicles.map((vehicle) => {
        const estimate = result.estimates.find(({ vehicleType }) => vehicleType === vehicle.key);
        return estimate && <VehicleFareCard key={vehicle.key} vehicle={vehicle} estimate={estimate} />;
      })}
    </>
  );
}

function useBookableVehicles(): VehicleCatalogItem[] {
  const [items, setItems] = useState(getInitialVehicleCatalog);
  useEffect(() => {
    let isOpen = true;
    const take = (catalog: VehicleCatalogItem[]) => isOpen && setItems(catalog);
    const unsubscribe = subscribeVehicleCatalog(take);
    void getActiveVehicleCatalog().then(take);
    return () => {
      isOpen = false;
      unsubscribe();
    };
  }, []);
  return useMemo(() => sortCatalogBikesFirst(items), [items]);
}

const styles = StyleSheet.create({
  content: { ...SCREEN_CONTENT_STYLE, gap: SPACING.lg },
  path: { fontFamily: 'monospace' },
  card: { ...APP_SURFACE.softCard, gap: SPACING.xs, padding: SPACING.lg },
});
