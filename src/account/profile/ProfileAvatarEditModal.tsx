import type { UserProfile } from '@/core/session/sessionTypes';
import { Dialog } from '@/ui/controls/Dialog';
import { EditableAccountProfileAvatar } from './EditableAccountProfileAvatar';
import type { ProfileAvatarEditor } from './useProfileAvatarEditor';

interface Props {
  visible: boolean;
  profile: Pick<UserProfile, 'avatar'> | null;
  editor: ProfileAvatarEditor;
  onClose: () => void;
}

/** The rider's avatar, to look at and to change. Closing drops a photo that was not sent. */
export function ProfileAvatarEditModal({ visible, profile, editor, onClose }: Props) {
  const { draft, picking, saving, editable } = editor;
  const isBusy = picking || saving;
  const close = () => {
    if (isBusy) return;
    editor.cancel();
    onClose();
  };
  return (
    <Dialog
      visible={visible}
      title="Cập nhật ảnh đại diện"
      answers={[
        { title: 'Hủy', variant: 'outline', disabled: isBusy, onPress: close },
        { title: 'Cập nhật', loading: saving, disabled: picking || !draft || !editable, onPress: editor.save },
      ]}
      onClose={close}
    >
      <EditableAccountProfileAvatar profile={profile} editor={editor} />
    </Dialog>
  );
}
