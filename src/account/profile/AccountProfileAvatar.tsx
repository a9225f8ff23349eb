import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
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
        style={({ pressed }) => pressed && PRESSED}
      >
        <View style={styles.frame}>
          <ProfilePicture picture={picture} name={name} size={SIZE} />
        </View>
      </Pressable>
      <ImageViewerModal
        visible={canOpen && opened === identity}
        uri={source?.uri}
        imageSource={source ?? undefined}
        showLoadState
        onClose={() => setOpened(null)}
      />
    </>
  );
}

const SIZE = 92;
const EDGE = 4;

const styles = StyleSheet.create({
  frame: { padding: EDGE, borderRadius: SIZE / 2 + EDGE, backgroundColor: COLORS.surface },
});
