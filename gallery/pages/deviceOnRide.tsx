/*
 * Tries the device facilities of a ride by hand, one group for each. The groups share no state:
 * each holds its own and prints the latest answer on a muted line, whose aria-label repeats the
 * group title so that the line can be found by it. A press starts the work, and the answers come
 * back through promises or callbacks that set the state. Positions and Call write a failure into
 * the same state as their answers, so it shows on the same line.
 */
import { useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { FaceCamera, type FaceCameraHandle, faceCameraAllowed, useHasFrontCamera } from '@/platform/faceCamera';
import { locationPermission, type Position, requestLocationPermission, watchPosition } from '@/platform/location';
import { onNotificationResponse, postNotification, shownNotifications } from '@/platform/notifications';
import { createVoiceRoom, startCallAudio, type VoiceRoom } from '@/platform/voiceRoom';
import { Button } from '@/ui/controls/Button';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { Group } from '../Group';

/** The facilities of the device that a ride uses, each with its answer. */
export default function DeviceOnRidePage() {
  return (
    <ScrollView style={APP_SURFACE.page} contentContainerStyle={styles.page}>
      <Positions />
      <Notifications />
      <Call />
      <Selfie />
    </ScrollView>
  );
}

function Positions() {
  const [permission, setPermission] = useState('');
  const [positions, setPositions] = useState<Position[]>([]);
  // Ends the running watch. It is a ref because no drawing depends on it, and it stays null until
  // watchPosition has resolved, hence the optional call in the cleanup.
  const stop = useRef<() => void>(null);

  useEffect(() => {
    // Shows the status before the button is pressed; the request itself is made only in follow.
    locationPermission().then(({ status }) => setPermission(status));
    // The ref is read when the group goes away, not when the effect runs, so the cleanup finds a
    // watch that was started long after mounting.
    return () => stop.current?.();
  }, []);

  // The status appears before the watch starts. If either step rejects, the button's catch puts
  // the error text where the status stood.
  const follow = async () => {
    setPermission((await requestLocationPermission()).status);
    const options = { accuracy: 'high', timeInterval: 1_000, distanceInterval: 0 } as const;
    // The callback outlives the render that made it, so it appends through the updater form; with
    // a captured list, each new position would replace the ones before it.
    stop.current = await watchPosition(options, (position) => setPositions((before) => [...before, position]));
  };
  // Undefined while the list is empty, which leaves the coordinate line blank.
  const last = positions.at(-1)?.coords;

  return (
    <Group title="Vị trí">
      <Text style={APP_TEXT.muted} aria-label="Vị trí">
        {`${permission}, ${positions.length} lần`}
      </Text>
      <Text style={APP_TEXT.body}>{last && `${last.latitude.toFixed(5)}, ${last.longitude.toFixed(5)}`}</Text>
      <Button title="Theo dõi vị trí" onPress={() => follow().catch((error) => setPermission(String(error)))} />
    </Group>
  );
}

function Notifications() {
  const [outcome, setOutcome] = useState('');
  // React runs whatever onNotificationResponse returns as the cleanup, so the arrow must keep
  // returning it.
  useEffect(() => onNotificationResponse(({ notification }) => setOutcome(`đã chạm ${notification.title}`)), []);
  const post = async () => {
    await postNotification({ id: 'ride', title: 'Tài xế đã đến', body: '59-X1 123.45 đang chờ bạn' });
    // Counted after the post has resolved, so the number is read with the new notification already
    // handed over.
    setOutcome(`${(await shownNotifications()).length} thông báo`);
  };
  return (
    <Group title="Thông báo">
      <Text style={APP_TEXT.muted} aria-label="Thông báo">
        {outcome}
      </Text>
      <Button title="Gửi thông báo" onPress={post} />
    </Group>
  );
}

function Call() {
  const [events, setEvents] = useState<string[]>([]);
  const room = useRef<VoiceRoom>(null);
  // The order matters: listeners are attached before connecting, so that no early event is missed,
  // call audio starts before the connection, and the microphone is switched on only once the room
  // is connected.
  const call = async () => {
    room.current = createVoiceRoom();
    for (const event of ['microphonePublished', 'peerJoined', 'peerLeft', 'disconnected'] as const) {
      // Names are added in order of arrival, so the line reads as a path, such as
      // "microphonePublished → peerJoined". A failed call replaces the whole path with its error.
      room.current.on(event, () => setEvents((before) => [...before, event]));
    }
    await startCallAudio();
    await room.current.connect('ws://localhost:7880', 'token');
    await room.current.setMicrophone(true);
  };
  return (
    <Group title="Cuộc gọi">
      <Text style={APP_TEXT.muted} aria-label="Cuộc gọi">
        {events.join(' → ')}
      </Text>
      <Button title="Gọi" onPress={() => call().catch((error) => setEvents([String(error)]))} />
      <Button title="Kết thúc" variant="outline" onPress={() => room.current?.disconnect()} />
    </Group>
  );
}

function Selfie() {
  const camera = useRef<FaceCameraHandle>(null);
  // Without a front camera, FaceCamera is not mounted: the box keeps its height but stays empty,
  // and the ref stays null.
  const hasCamera = useHasFrontCamera();
  const [active, setActive] = useState(false);
  // Only the value of the first render counts; every later outcome overwrites it.
  const [outcome, setOutcome] = useState(faceCameraAllowed() ? 'được phép' : 'không được phép');
  // The camera stays active until the photo has resolved, and only then does the button go back to
  // opening it.
  const shoot = async () => {
    const photo = await camera.current?.takePhoto();
    setOutcome(`${photo?.width}×${photo?.height}`);
    setActive(false);
  };
  return (
    <Group title="Khuôn mặt">
      <Text style={APP_TEXT.muted} aria-label="Khuôn mặt">
        {outcome}
      </Text>
      <View style={styles.camera}>
        {hasCamera && (
          <FaceCamera
            ref={camera}
            active={active}
            onReady={() => setOutcome('sẵn sàng')}
            onFaces={(faces) => setOutcome(`${faces.length} khuôn mặt, cúi ${faces[0]?.pitch}°`)}
            onDetectorFailed={() => setOutcome('không nhận diện được khuôn mặt')}
            onError={(code, message) => setOutcome(`${code}: ${message}`)}
          />
        )}
      </View>
      <Button title={active ? 'Chụp' : 'Mở camera'} onPress={() => (active ? shoot() : setActive(true))} />
    </Group>
  );
}

const styles = StyleSheet.create({
  page: { padding: 16, gap: 24 },
  camera: { height: 240, borderRadius: 16, overflow: 'hidden', backgroundColor: '#0f172a' },
});
