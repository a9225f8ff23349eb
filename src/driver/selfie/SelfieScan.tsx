/*
 * Joins the camera, the capture of the selfie and the sign-out into one screen. The camera hook
 * supplies permission and readiness, the capture hook takes faces from the camera view and reports
 * its step, and that step decides whether the camera runs and which text and buttons appear.
 * Problems from either hook are shown as queued alerts.
 */
import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useAccountSignOut } from '@/account/settings/useAccountSignOut';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { appInfo } from '@/platform/appInfo';
import { FaceCamera } from '@/platform/faceCamera';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { Button } from '@/ui/controls/Button';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { FaceFrameView } from './FaceFrameView';
import { nodInstruction } from './nodLiveness';
import { SelfiePage } from './SelfiePage';
import { useDriverSelfieCamera } from './useDriverSelfieCamera';
import { useSelfieCapture } from './useSelfieCapture';

interface Props {
  driverId: string;
  /** null: it could not be read yet. */
  driver: DriverProfile | null;
  /** The driver is looking at this screen. */
  active: boolean;
  onVerified: (driver: DriverProfile) => void;
  /** Starts a new scan in place of this one. */
  onRescan: () => void;
}

/** One scan of the driver's face. An interruption unmounts it, which ends its camera and its requests. */
export function SelfieScan({ driverId, driver, active, onVerified, onRescan }: Props) {
  const bypass = appInfo.settings.simulatorCameraBypass === true;
  const camera = useDriverSelfieCamera(active, bypass);
  const cameraReady = camera.isReady;
  const leaving = useAccountSignOut('driver');
  // Stops captures while a sign-out is being confirmed or carried out, so the timed photo cannot
  // be sent behind the question. The camera hook still gets plain `active`.
  const mayCapture = active && !leaving.busy;
  const scan = useSelfieCapture({ driverId, driver, active: mayCapture, cameraReady, bypass, onVerified });
  // A camera problem is told only while the driver is looking; passing null also withdraws an
  // alert that is still queued.
  useSelfieAlert(active ? camera.problem : null);
  useSelfieAlert(scan.failure);

  // Used in both views below, so a simulator without camera permission can get past the scan as
  // well.
  const bypassButton = bypass && (
    <Button
      modern
      variant="outline"
      title={scan.isBusy ? 'Đang xác nhận…' : 'Bỏ qua camera trên máy ảo'}
      disabled={scan.isBusy}
      onPress={() => scan.capture('simulator')}
    />
  );

  // Disabled while a selfie is being confirmed, so a sign-out cannot begin in the middle of its
  // requests.
  const signOutButton = (
    <Button
      variant="text"
      title={leaving.signingOut ? 'Đang đăng xuất…' : 'Đăng xuất'}
      disabled={scan.isBusy || leaving.busy}
      onPress={leaving.confirmSignOut}
    />
  );

  if (camera.permission === 'checking') return <SelfiePage checkingEntry />;
  if (camera.permission !== 'granted') {
    // After a refusal the button leads to the settings; in the other cases without permission the
    // app can ask again itself.
    const wasRefused = camera.permission === 'denied';
    return (
      <SelfiePage>
        <View style={styles.card}>
          <Text role="heading" style={APP_TEXT.heading}>
            Cần quyền camera
          </Text>
          <Text style={APP_TEXT.body}>Cho phép camera để xác minh khuôn mặt.</Text>
          <Button
            modern
            title={wasRefused ? 'Mở Cài đặt' : 'Thử cấp quyền lại'}
            disabled={scan.isBusy}
            onPress={wasRefused ? camera.openSettings : camera.requestPermission}
          />
        </View>
        {bypassButton}
        {signOutButton}
      </SelfiePage>
    );
  }

  const isCameraOn = active && (scan.step === 'nod' || scan.step === 'photo');
  // The server has the selfie but the last step on the phone failed. The camera stays off, the
  // oval shows the check mark, and a button finishes without a second photo.
  const isUnfinished = scan.step === 'unfinished';
  const canNod = !isUnfinished && !camera.problem;
  const instruction = scan.isBusy ? 'Đang xác nhận…' : canNod ? nodInstruction(scan.phase) : null;
  // A camera problem or the bypass also counts as ready. Otherwise start-up would wait for a
  // camera that may never report itself ready, for example on a phone without a front one.
  return (
    <SelfiePage presentationReady={cameraReady || camera.problem !== null || bypass}>
      <FaceFrameView instruction={instruction} busy={scan.isBusy} live={isCameraOn} accepted={isUnfinished}>
        {camera.hasFrontCamera && (
          <FaceCamera
            ref={scan.camera}
            active={isCameraOn}
            onReady={camera.onReady}
            onError={camera.onError}
            onFaces={scan.onFaces}
            onDetectorFailed={scan.onDetectorFailed}
          />
        )}
      </FaceFrameView>
      {isUnfinished && <Button modern title="Hoàn tất xác minh" onPress={() => scan.capture()} />}
      {bypassButton}
      <Button modern variant="outline" title="Quét lại" disabled={scan.isBusy} onPress={onRescan} />
      {signOutButton}
    </SelfiePage>
  );
}

/** Shows what went wrong, unless the problem is over before the alert's turn comes. */
function useSelfieAlert(message: string | null) {
  // Runs again only when the text changes, so the same message is shown a second time only if it
  // was null in between. The cleanup marks the old message as over, which the queue checks through
  // `isCurrent`.
  useEffect(() => {
    if (!message) return;
    let isCurrent = true;
    void showQueuedAlert('Chưa hoàn tất xác minh', message, { isCurrent: () => isCurrent });
    return () => {
      isCurrent = false;
    };
  }, [message]);
}

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, padding: 20, gap: 12 },
});
