/*
 * Replaces the camera with an empty view that reports ready on mount. Faces and detector failures
 * arrive as test events and go to the handlers of the props, while each photo request gets the
 * same fixed picture. The checks for permission and front camera are those of the web version.
 */
import { type ReactElement, useEffect, useImperativeHandle } from 'react';
import { View } from 'react-native';
import type { FaceCameraProps } from './faceCamera';
import { onTestEvent } from './testDevice';
import { useLatest } from './useLatest';

export { faceCameraAllowed, useHasFrontCamera } from './faceCamera.web';

/** Ready at once. Tests send faces: `testDevice.send('faces', [{ pitch: 20, yaw: 0, roll: 0 }])`. */
export function FaceCamera(props: FaceCameraProps): ReactElement {
  const latest = useLatest(props);
  useEffect(() => {
    latest.current.onReady();
    const stops = [
      onTestEvent('faces', (faces) => latest.current.onFaces(faces)),
      onTestEvent('faceDetectorFailed', () => latest.current.onDetectorFailed(new Error('As the test asked.'))),
    ];
    // Without this, an unmounted camera would go on receiving the test's events.
    return () => {
      for (const stop of stops) stop();
    };
  }, [latest]);
  useImperativeHandle(
    props.ref,
    () => ({ takePhoto: async () => ({ uri: 'memory:/cache/selfie.jpg', width: 1280, height: 960 }) }),
    [],
  );
  return <View testID="face-camera" />;
}
