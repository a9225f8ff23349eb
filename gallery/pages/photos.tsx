/*
 * Shows the photo grid in its different configurations, then the full-screen viewer and the framed
 * previews. Most samples go through PhotoForm, which owns a list of photo addresses and connects
 * the grid's add, replace and remove callbacks to it. Taking a photo waits for the camera and then
 * writes into one slot; removing blanks a slot. Viewers keeps the name of the open sample, and one
 * modal serves the three of them.
 */
import { type ComponentProps, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { ImageViewerModal } from '@/ui/photos/ImageViewerModal';
import { EditableImagePreview } from '@/ui/photos/PhotoPreview';
import { launchKycCamera } from '@/ui/photos/photoCapture';
import { RegistrationPhotoGrid } from '@/ui/photos/RegistrationPhotoGrid';
import { GalleryNavigator } from '../GalleryNavigator';
import { Group, Groups } from '../Group';
import { samplePhoto } from '../samplePhoto';

export default function PhotosPage() {
  return <GalleryNavigator title="Ảnh" screen={Photos} />;
}

/**
 * The samples are made once when the module loads and reused by several groups, so the same
 * address stands for the same picture across the page. The first two are landscape and the third
 * is portrait.
 */
const card = samplePhoto(1600, 1000, 'Mặt trước');
const back = samplePhoto(1600, 1000, 'Mặt sau', '#7A4E9E');
const portrait = samplePhoto(900, 1400, 'Chân dung', '#B3541E');

function Photos() {
  return (
    <Groups>
      <Group title="Một ảnh">
        <PhotoForm label="Ảnh đại diện" maxImages={1} required hint="Chụp rõ khuôn mặt, không đeo kính râm." />
      </Group>
      <Group title="Hai mặt giấy tờ">
        <PhotoForm
          label="Căn cước công dân"
          itemLabels={['Mặt trước căn cước công dân gắn chíp', 'Mặt sau căn cước công dân gắn chíp']}
          photos={[card]}
          minImages={2}
          maxImages={2}
          required
          error
        />
      </Group>
      <Group title="Chạm để chụp lại">
        <PhotoForm
          label="Giấy phép lái xe"
          itemLabels={['Mặt trước', 'Mặt sau']}
          photos={[card, back]}
          minImages={2}
          maxImages={2}
          tapToReplace
          hideLastDivider
        />
      </Group>
      <Group title="Nhiều trang">
        <PhotoForm label="Hợp đồng thuê xe" photos={[portrait]} minImages={1} maxImages={5} optionalPages required />
      </Group>
      <Group title="Nhiều ảnh">
        <PhotoForm label="Ảnh xe" photos={[card]} minImages={1} maxImages={3} required hideRowDividers />
      </Group>
      <Group title="Đang tải lên">
        <PhotoForm label="Đăng ký xe" photos={[card]} maxImages={2} loading />
      </Group>
      <Group title="Chỉ xem, có ảnh không tải được">
        <PhotoForm
          label="Bảo hiểm"
          itemLabels={['Ảnh dự phòng', 'Ảnh hỏng']}
          photos={['/missing.jpg', '/missing-too.jpg']}
          fallbackUris={[portrait]}
          maxImages={2}
          readOnly
        />
      </Group>
      <Group title="Xem toàn màn hình">
        <Viewers />
      </Group>
      <Group title="Ảnh vừa khung">
        <View style={styles.row}>
          {[card, portrait].map((uri) => (
            <EditableImagePreview
              key={uri}
              source={{ uri }}
              onPress={() => {}}
              onRemove={() => {}}
              style={styles.frame}
            />
          ))}
        </View>
      </Group>
    </Groups>
  );
}

/**
 * Takes the grid's props except uris, because the form keeps that list itself. The photos prop
 * supplies the starting list instead.
 */
type PhotoFormProps = Omit<ComponentProps<typeof RegistrationPhotoGrid>, 'uris'> & { photos?: string[] };

/** A form in which photos can be taken, replaced and removed. */
function PhotoForm({ photos = [], ...grid }: PhotoFormProps) {
  // photos is read on the first render only. A later change to that prop would not reach the grid.
  const [uris, setUris] = useState(photos);
  // Writes one slot and leaves the others in place. The new list is long enough to reach the
  // index, and gaps are filled with blanks: with one photo shown, writing to index 1 gives two
  // entries, and writing to index 2 gives three with a blank in the middle. The list never
  // shrinks, so removing the front photo does not move the back photo into its slot.
  const put = (index: number, uri: string) =>
    setUris((shown) =>
      Array.from({ length: Math.max(shown.length, index + 1) }, (_, i) => (i === index ? uri : (shown[i] ?? ''))),
    );
  // The camera is awaited before the list is touched. put then works on the list as it is at that
  // moment, so a photo changed during the wait is kept.
  const take = async (index: number) => {
    const photo = await launchKycCamera();
    // Without a photo from the camera the slot keeps what it had.
    if (photo) put(index, photo.uri);
  };
  // The form's own list and callbacks come after the spread, so they win over props of the same
  // name in grid.
  return (
    <RegistrationPhotoGrid
      {...grid}
      uris={uris}
      onAdd={() => take(0)}
      onReplace={take}
      onRemove={(index) => put(index, '')}
    />
  );
}

/**
 * Props for the viewer, keyed by the title of the button that opens it. Only the second entry has
 * handlers for retaking, choosing and deleting, and they do nothing here.
 */
const VIEWERS: Record<string, Partial<ComponentProps<typeof ImageViewerModal>>> = {
  'Có tiêu đề': { uri: card, title: 'Mặt trước căn cước công dân' },
  'Chụp lại và xoá': { uri: portrait, title: 'Ảnh chân dung', onRetake() {}, onChooseImage() {}, onDelete() {} },
  'Không tải được': { uri: '/missing.jpg' },
};

function Viewers() {
  // Holds the key of the open VIEWERS entry, or null while the viewer is closed. Closing therefore
  // hides the modal and also takes away that entry's props.
  const [open, setOpen] = useState<string | null>(null);
  return (
    <>
      {Object.keys(VIEWERS).map((name) => (
        <Button key={name} title={name} variant="outline" onPress={() => setOpen(name)} />
      ))}
      <ImageViewerModal visible={open !== null} {...VIEWERS[open ?? '']} onClose={() => setOpen(null)} />
    </>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 12 },
  frame: { flex: 1, height: 160, backgroundColor: '#F5F6F8' },
});
