import { type ReactNode, useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/platform/alert';
import { type AppStateName, appState, onAppState } from '@/platform/appState';
import { prepareRecorder, type Recorder } from '@/platform/audioRecorder';
import { pickPhoto } from '@/platform/camera';
import { clipboardHasText, readClipboard, setClipboard } from '@/platform/clipboard';
import { randomUUID, sha256Hex } from '@/platform/crypto';
import { cacheFolder, fileInfo, writeText } from '@/platform/files';
import { onHardwareBack } from '@/platform/hardwareBack';
import { openUrl } from '@/platform/links';
import { isConnected, onConnected } from '@/platform/network';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { appendFile, pictureSize, reencode } from '@/platform/pictures';
import { RemoteImage } from '@/platform/RemoteImage';
import { shareText } from '@/platform/share';
import { speak } from '@/platform/speech';
import { AppModal } from '@/ui/controls/AppModal';
import { Button } from '@/ui/controls/Button';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { GalleryNavigator } from '../GalleryNavigator';

// The local service, for the upload and the protected picture: `?page=device&service=http://localhost:…`
const service = new URLSearchParams(window.location.search).get('service') ?? 'http://localhost:4000';
type Headers = Record<string, string>;

async function signIn(): Promise<Headers> {
  const body = JSON.stringify({ role: 'rider', phone: '0901234567', password: '123456' });
  const headers = { 'Content-Type': 'application/json' };
  const { token } = await (await fetch(`${service}/auth/login`, { method: 'POST', body, headers })).json();
  return { Authorization: `Bearer ${token}` };
}

export default function DevicePage() {
  return <GalleryNavigator title="Thiết bị" screen={Device} />;
}

function Device() {
  const [refreshes, setRefreshes] = useState(0);
  return (
    <ScrollView
      contentContainerStyle={styles.page}
      refreshControl={<PullToRefresh refreshing={false} onRefresh={() => setRefreshes((count) => count + 1)} />}
    >
      <Text style={APP_TEXT.muted}>Đã tải lại {refreshes} lần</Text>
      <Alerts />
      <Photos />
      <PhoneState />
      <Recording />
      <Others />
    </ScrollView>
  );
}

function Alerts() {
  const [modalOpen, setModalOpen] = useState(false);
  const [answer, setAnswer] = useState('');
  const button = (text: string) => ({ text, onPress: () => setAnswer(text) });

  const askLabel = () =>
    showAlert('Lưu địa điểm', 'Chọn nhãn cho 12 Nguyễn Huệ, Quận 1', {
      buttons: [button('Nhà riêng'), button('Nơi làm việc'), button('Đi chơi'), { ...button('Hủy'), style: 'cancel' }],
    });
  const askCancellation = () =>
    showAlert('Hủy chuyến xe?', 'Tài xế đang trên đường đến điểm đón của bạn. Bạn có thể bị tính phí hủy chuyến.', {
      buttons: [
        { ...button('Không'), style: 'cancel' },
        { ...button('Hủy chuyến'), style: 'destructive' },
      ],
      cancelable: true,
      onDismiss: () => setAnswer('đóng'),
    });

  const explainAtLength = () =>
    showAlert(
      'Quyền truy cập vị trí khi ứng dụng chạy nền đang tắt',
      'Bật vị trí để nhận chuyến gần bạn. '.repeat(40),
      { buttons: [button('Mở phần cài đặt vị trí của điện thoại'), { ...button('Để sau'), style: 'cancel' }] },
    );

  return (
    <Group title="Hộp thoại" outcome={answer}>
      <Button title="Mở cửa sổ" onPress={() => setModalOpen(true)} />
      <Button title="Hỏi hủy chuyến" variant="outline" onPress={askCancellation} />
      <Button title="Báo lỗi" variant="outline" onPress={() => showAlert('Không có kết nối mạng')} />
      <Button title="Thông báo dài" variant="outline" onPress={explainAtLength} />
      <AppModal visible={modalOpen} transparent onRequestClose={() => setModalOpen(false)}>
        <View style={styles.modal}>
          <Text style={APP_TEXT.heading}>Cửa sổ bên dưới</Text>
          <Button title="Hỏi nhãn" onPress={askLabel} />
          <Button title="Đóng cửa sổ" variant="text" onPress={() => setModalOpen(false)} />
        </View>
      </AppModal>
    </Group>
  );
}

function Photos() {
  const [outcome, setOutcome] = useState('');
  const [signedIn, setSignedIn] = useState<Headers>();
  useEffect(() => {
    signIn().then(setSignedIn, (error) => setOutcome(String(error)));
  }, []);

  const upload = async () => {
    const photo = await pickPhoto();
    if (!photo) return setOutcome('Đã hủy');
    const jpeg = await reencode(photo.uri, { width: 1_600, quality: 0.75 });
    const form = new FormData();
    await appendFile(form, 'file', { uri: jpeg.uri, name: 'photo.jpg', type: 'image/jpeg' });
    const address = `${service}/driver-applications/uploads`;
    const response = await fetch(address, { method: 'POST', body: form, headers: signedIn });
    const { width, height } = await pictureSize(jpeg.uri);
    setOutcome(`${photo.width}×${photo.height} → ${width}×${height}, ${response.status} ${await response.text()}`);
  };

  return (
    <Group title="Ảnh" outcome={outcome}>
      <Button title="Chọn và gửi ảnh" onPress={() => upload().catch((error) => setOutcome(String(error)))} />
      <View style={styles.row}>
        {signedIn && <PrivatePicture label="Ảnh riêng tư" headers={signedIn} />}
        <PrivatePicture label="Không đăng nhập" />
      </View>
    </Group>
  );
}

function PrivatePicture({ label, headers }: { label: string; headers?: Headers }) {
  const [state, setState] = useState('đang tải');
  return (
    <View style={styles.picture}>
      <RemoteImage
        uri={`${service}/me/avatar`}
        headers={headers}
        accessibilityLabel={label}
        style={styles.image}
        resizeMode="cover"
        onLoad={({ width, height }) => setState(`${width}×${height}`)}
        onError={() => setState('không xem được')}
      />
      <Text style={APP_TEXT.muted}>
        {label}: {state}
      </Text>
    </View>
  );
}

function PhoneState() {
  const [states, setStates] = useState<AppStateName[]>(() => [appState()]);
  const [online, setOnline] = useState<boolean | null>(null);
  const [backPresses, setBackPresses] = useState(0);

  useEffect(() => onAppState((state) => setStates((all) => [...all, state])), []);
  useEffect(() => onConnected(setOnline), []);
  useEffect(
    () =>
      onHardwareBack(() => {
        setBackPresses((count) => count + 1);
        return true;
      }),
    [],
  );

  return (
    <Group title="Trạng thái" outcome={`Ứng dụng: ${states.join(' → ')}`}>
      <Text style={APP_TEXT.body}>Mạng: {online === null ? 'chưa rõ' : online ? 'có' : 'mất'}</Text>
      <Text style={APP_TEXT.body}>Nút quay lại: {backPresses}</Text>
    </Group>
  );
}

function Recording() {
  const [recorder, setRecorder] = useState<Recorder | null>(null);
  const [outcome, setOutcome] = useState('');

  const start = async () => {
    const next = await prepareRecorder();
    next.onProgress((durationMs) => setOutcome(`${Math.round(durationMs / 1_000)} giây`));
    await next.start();
    setRecorder(next);
  };
  const stop = async () => {
    const recording = await recorder?.stop();
    setRecorder(null);
    if (!recording?.uri) return setOutcome('Không có bản ghi');
    const { size } = await fileInfo(recording.uri);
    setOutcome(`Đã ghi ${(recording.durationMs / 1_000).toFixed(1)} giây, ${size} byte`);
  };

  const press = () => (recorder ? stop() : start()).catch((error) => setOutcome(String(error)));
  return (
    <Group title="Ghi âm" outcome={outcome}>
      <Button title={recorder ? 'Dừng ghi' : 'Bắt đầu ghi'} onPress={press} />
    </Group>
  );
}

/** A button for each facility, and its answer. */
function Others() {
  const [outcome, setOutcome] = useState('');
  const facilities: Record<string, () => Promise<unknown>> = {
    'Sao chép': async () => [await setClipboard('ZUVO2027'), await clipboardHasText(), await readClipboard()],
    'Chia sẻ': () => shareText('Mã mời ZUVO2027'),
    Nói: () => speak('Rẽ phải vào đường Lê Lợi'),
    'Mở ứng dụng lạ': () => openUrl('zalo://chat'),
    'Ghi tệp': async () => {
      await writeText(`${cacheFolder}note.txt`, 'xin chào');
      return fileInfo(`${cacheFolder}note.txt`, { md5: true });
    },
    'Mã ngẫu nhiên': async () => [randomUUID(), (await sha256Hex('abc')).slice(0, 8), await isConnected()],
  };
  const run = (work: () => Promise<unknown>) =>
    work().then(
      (answer) => setOutcome(JSON.stringify(answer ?? 'xong')),
      (error) => setOutcome(String(error)),
    );

  return (
    <Group title="Khác" outcome={outcome}>
      {Object.entries(facilities).map(([title, work]) => (
        <Button key={title} title={title} variant="outline" onPress={() => run(work)} />
      ))}
    </Group>
  );
}

function Group({ title, outcome, children }: { title: string; outcome: string; children: ReactNode }) {
  return (
    <View style={[APP_SURFACE.card, styles.group]}>
      <Text style={APP_TEXT.heading}>{title}</Text>
      {children}
      {outcome ? (
        <Text aria-label={title} style={APP_TEXT.body}>
          {outcome}
        </Text>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { padding: 16, gap: 16 },
  group: { padding: 16, gap: 12 },
  row: { flexDirection: 'row', gap: 12 },
  modal: { ...APP_SURFACE.card, margin: 24, marginTop: 240, padding: 24, gap: 12 },
  picture: { flex: 1, gap: 4 },
  image: { width: '100%', height: 120, borderRadius: 12, backgroundColor: '#EDF1F7' },
});
