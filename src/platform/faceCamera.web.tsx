/*
 * Shows the front camera in a mirrored `<video>` and takes photos by drawing its current frame on
 * a canvas. One effect opens and closes the stream as `active` changes; another passes on test
 * events, the only source of faces here. Both the picture and the photo depend on the same video
 * element.
 */
import { type ReactElement, useEffect, useImperativeHandle, useRef } from 'react';
import type { FaceCameraProps, FacePhoto } from './faceCamera';
import { onTestEvent, testSetting } from './testDevice';
import { useLatest } from './useLatest';

export function faceCameraAllowed(): boolean {
  // Without a test setting this says yes; the browser asks the user itself when the stream is
  // opened.
  return (testSetting('cameraPermission') ?? 'granted') === 'granted';
}

export function useHasFrontCamera(): boolean {
  return testSetting('frontCamera') ?? true;
}

export function FaceCamera(props: FaceCameraProps): ReactElement {
  const latest = useLatest(props);
  const video = useRef<HTMLVideoElement>(null);

  useEffect(() => {
    if (!props.active) return;
    // The returned function is the effect's cleanup, so the stream stops when `active` turns false
    // or the component unmounts.
    return showFrontCamera(video.current, (error) => latest.current.onError(error.name, error.message));
  }, [props.active, latest]);

  useEffect(() => {
    const fail = () => latest.current.onDetectorFailed(new Error('Browsers have no face detector.'));
    // Reported at mount unless a test claims to have a detector, so that the parent does not wait
    // for faces in vain.
    if (!testSetting('faceDetector')) fail();
    const stops = [
      onTestEvent('faces', (faces) => latest.current.onFaces(faces)),
      onTestEvent('faceDetectorFailed', fail),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [latest]);

  useImperativeHandle(props.ref, () => ({ takePhoto: () => takePhoto(video.current) }), []);

  return <video ref={video} muted playsInline onPlaying={() => props.onReady()} style={mirror} />;
}

/** Returns the function that switches the camera off, even while the browser is still asking for the permission. */
function showFrontCamera(video: HTMLVideoElement | null, onError: (error: Error) => void) {
  // Covers the time before the stream exists: switching off then finds no tracks to stop, and this
  // flag makes the late stream close itself.
  let on = true;
  let stream: MediaStream | undefined;
  const switchOff = () => {
    on = false;
    for (const track of stream?.getTracks() ?? []) track.stop();
  };
  const wanted = { facingMode: 'user', width: { ideal: 1280 }, height: { ideal: 960 }, frameRate: { ideal: 30 } };
  navigator.mediaDevices.getUserMedia({ video: wanted }).then(
    async (opened) => {
      // Must be stored before the check below, because `switchOff` stops the tracks it finds here.
      stream = opened;
      if (!on || !video) return switchOff();
      video.srcObject = opened;
      await video.play().catch(() => undefined); // Fails if the camera is switched off before the first picture.
    },
    (error) => on && onError(error),
  );
  return switchOff;
}

async function takePhoto(video: HTMLVideoElement | null): Promise<FacePhoto> {
  // The width is 0 until the browser knows the size of the stream, and a canvas of that size would
  // give no picture.
  if (!video?.videoWidth) throw new Error('The camera shows no picture yet.');
  const { videoWidth: width, videoHeight: height } = video;
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  // Draws the unmirrored frame, since the flip is only a style of the element.
  canvas.getContext('2d')?.drawImage(video, 0, 0);
  const photo = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.9));
  if (!photo) throw new Error('The picture could not be written.');
  return { uri: URL.createObjectURL(photo), width, height };
}

const mirror = {
  position: 'absolute',
  inset: 0,
  width: '100%',
  height: '100%',
  objectFit: 'cover',
  transform: 'scaleX(-1)',
} as const;
