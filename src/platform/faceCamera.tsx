import { type ReactElement, type Ref, useEffect, useImperativeHandle, useState } from 'react';
import { StyleSheet } from 'react-native';
import {
  Camera,
  type CameraOutput,
  type CameraPhotoOutput,
  useCameraDevice,
  VisionCamera,
} from 'react-native-vision-camera';
import { createFaceDetectorOutput } from 'react-native-vision-camera-face-detector';
import { useLatest } from './useLatest';

/** In degrees. */
export interface FaceAngles {
  pitch: number;
  yaw: number;
  roll: number;
}

export interface FaceCameraHandle {
  takePhoto(): Promise<FacePhoto>;
}

export interface FacePhoto {
  uri: string;
  width: number;
  height: number;
}

export interface FaceCameraProps {
  ref: Ref<FaceCameraHandle>;
  active: boolean;
  onReady: () => void;
  /** Called for each analysed frame, even if it shows no face. */
  onFaces: (faces: FaceAngles[]) => void;
  onDetectorFailed: (error: Error) => void;
  onError: (code: string, message: string) => void;
}

/** Known at once. `camera.ts` asks for the permission. */
export function faceCameraAllowed(): boolean {
  return VisionCamera.cameraPermissionStatus === 'authorized';
}

export function useHasFrontCamera(): boolean {
  return useCameraDevice('front') !== undefined;
}

/** The front camera, filling its parent. A new `key` starts a new camera session. */
export function FaceCamera(props: FaceCameraProps): ReactElement {
  const latest = useLatest(props);

  const [photos] = useState(createPhotoOutput);
  const [detector] = useState(() =>
    createDetector(
      (faces) => latest.current.onFaces(faces),
      (error) => latest.current.onDetectorFailed(error),
    ),
  );
  const [outputs] = useState(() => (detector.output ? [photos, detector.output] : [photos]));
  const [constraints] = useState(() => [{ fps: 30 }, { resolutionBias: photos }]);

  useEffect(() => {
    if (detector.failure) latest.current.onDetectorFailed(detector.failure);
  }, [detector, latest]);

  useImperativeHandle(props.ref, () => ({ takePhoto: () => takePhoto(photos) }), [photos]);

  return (
    <Camera
      style={StyleSheet.absoluteFill}
      device="front"
      isActive={props.active}
      outputs={outputs}
      constraints={constraints}
      onStarted={props.onReady}
      onError={(error) => props.onError('code' in error ? String(error.code) : error.name, error.message)}
    />
  );
}

function createPhotoOutput(): CameraPhotoOutput {
  return VisionCamera.createPhotoOutput({
    targetResolution: { width: 1280, height: 960 },
    containerFormat: 'jpeg',
    quality: 0.9,
    qualityPrioritization: 'balanced',
  });
}

/** Created once per session. The package's own hook creates a new output, and so a new session, at every render. */
function createDetector(
  onFaces: (faces: FaceAngles[]) => void,
  onError: (error: Error) => void,
): { output?: CameraOutput; failure?: Error } {
  try {
    const output = createFaceDetectorOutput({
      performanceMode: 'fast',
      minFaceSize: 0.15,
      trackingEnabled: true,
      runLandmarks: false,
      runContours: false,
      runClassifications: false,
      onFacesDetected: (faces) =>
        onFaces(faces.map((face) => ({ pitch: face.pitchAngle, yaw: face.yawAngle, roll: face.rollAngle }))),
      onError,
    });
    return { output };
  } catch (error) {
    // The camera works without the detector.
    return { failure: error instanceof Error ? error : new Error(String(error)) };
  }
}

async function takePhoto(output: CameraPhotoOutput): Promise<FacePhoto> {
  const photo = await output.capturePhoto({ flashMode: 'off', enableShutterSound: false }, {});
  try {
    const path = await photo.saveToTemporaryFileAsync();
    // Width and height are those of the sensor, which may lie on its side.
    const lying = photo.orientation === 'left' || photo.orientation === 'right';
    const { width, height } = photo;
    return { uri: `file://${path}`, width: lying ? height : width, height: lying ? width : height };
  } finally {
    photo.dispose();
  }
}
