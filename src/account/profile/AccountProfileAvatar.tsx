import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { ImageViewerModal } from '@/ui/photos/ImageViewerModal';
import { PRESSED } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { ProfilePicture, useProfilePicture } from './ProfilePicture';

interface Props {
  name: string | null | undefined;
  avatar: string | null | undefined;
  token: string | null;
}

/** A driver's portrait, as riders see it. A press shows it full screen. */
export function AccountProfileAvatar({ name, avatar, token }: Props) {
  const picture = useProfilePicture(token, avatar);
  const identity = `${token} ${avatar}`;
  const [opened, setOpened] = useState<string | null>(null);
  const { source } = picture;
  const canOpen = Boolean(source && token);

  return (
    <>
      <Pressable
        role={canOpen ? 'button' : 'img'}
        aria-label={canOpen ? 'Xem ảnh chân dung' : 'Ảnh đại diện'}
        disabled={!canOpen}
        onPress={() => setOpened(identity)}
        style={({ pressed }) => [styles.frame, pressed && PRESSED]}
      >
        <ProfilePicture picture={picture} name={name} size={SIZE} />
      </Pressable>
      <ImageViewerModal
        visible={canOpen && opened === identity}
        uri={source?.uri}
        imageSource={source ?? undefined}
        onClose={() => setOpened(null)}
      />
    </>
  );
}

const SIZE = 92;
const EDGE = 4;

const styles = StyleSheet.create({
  frame: { alignSelf: 'center', padding: EDGE, borderRadius: SIZE / 2 + EDGE, backgroundColor: COLORS.surface },
});
