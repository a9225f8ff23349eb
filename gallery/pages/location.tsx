/*
 * Runs the location helpers from buttons and prints what they return as text. Access reads the
 * permission state and asks for the rider's or the driver's position; Pickup drives the pickup
 * hook and also lists the fixes reported along the way. Both turn a fix into text through
 * describe, and the test IDs mark the texts that carry the results.
 */
import { useState } from 'react';
import { Text } from 'react-native';
import type { LocationFix } from '@/core/geo/locationFix';
import { usePermissionAction } from '@/core/permissions/permissionAction';
import { ensureCoreLocationPermission, ensureDriverLocation } from '@/maps/location/ensureLocation';
import { getLocationAccessState } from '@/maps/location/locationAccess';
import { usePickupLocation } from '@/maps/location/usePickupLocation';
import { Button } from '@/ui/controls/Button';
import { GalleryNavigator } from '../GalleryNavigator';
import { Group, Groups } from '../Group';

export default function LocationPage() {
  return <GalleryNavigator title="Vị trí" screen={Location} />;
}

/** Tests set the answers of the phone with `testDevice`. */
function Location() {
  return (
    <Groups>
      <Access />
      <Pickup />
    </Groups>
  );
}

function Access() {
  const startAction = usePermissionAction();
  const [state, setState] = useState('');
  const [answer, setAnswer] = useState('');
  // Wraps a finder in a press handler. The finder runs inside the handler, so startAction is
  // called anew on each press and not while rendering.
  const locate = (find: () => Promise<LocationFix | null>) => async () => {
    // Replaces the previous answer at once, so an old position is not mistaken for the new result
    // while the finder is still pending.
    setAnswer('…');
    setAnswer(describe(await find()));
  };
  return (
    <Group title="Quyền và vị trí hiện tại">
      <Button title="Xem quyền" onPress={async () => setState(await getLocationAccessState())} />
      <Text testID="state">{state}</Text>
      <Button
        title="Vị trí của khách"
        onPress={locate(() => ensureCoreLocationPermission({ ...startAction(), openSettingsWhenBlocked: true }))}
      />
      <Button
        title="Vị trí của tài xế"
        onPress={locate(() => {
          // ensureDriverLocation takes these two as separate arguments, with shouldContinue first,
          // while the rider's helper above takes them inside one options object.
          const { signal, shouldContinue } = startAction();
          return ensureDriverLocation(shouldContinue, signal);
        })}
      />
      <Text testID="answer">{answer}</Text>
    </Group>
  );
}

function Pickup() {
  const [fixes, setFixes] = useState<string[]>([]);
  const [answer, setAnswer] = useState('');
  // The updater form adds to the latest list, so fixes that arrive before the next render do not
  // overwrite one another.
  const pickup = usePickupLocation({ onFix: ({ coords }) => setFixes((before) => [...before, describe(coords)]) });
  const find = async () => {
    setFixes([]);
    setAnswer('…');
    // The callback returns true each time it is asked, so this page never tells the request to
    // stop. The resolved value goes to the answer, apart from the list filled by onFix.
    setAnswer(describe(await pickup.request(() => true)));
  };
  return (
    <Group title="Điểm đón">
      <Button title="Tìm điểm đón" onPress={find} />
      <Text testID="pickup">{answer}</Text>
      <Text testID="phase">{pickup.locating ? 'Đang tìm' : pickup.recovering ? 'Tìm chính xác hơn' : 'Xong'}</Text>
      <Text testID="fixes">{fixes.join('\n')}</Text>
    </Group>
  );
}

/**
 * Latitude 10.77253, longitude 106.70323 and accuracy 12 give "10.7725, 106.7032 ±12 m". Accuracy
 * is printed unrounded, and a null fix gives "không có".
 */
const describe = (fix: LocationFix | null) =>
  fix ? `${fix.lat.toFixed(4)}, ${fix.lng.toFixed(4)} ±${fix.accuracy} m` : 'không có';
