import { useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { Modal, type ModalProps } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { blockPermissionIntroduction } from '@/core/permissions/introductionBlockers';
import { isPopupSequenceActive, subscribePopupSequences } from '@/core/popups/popupSequence';
import { useScreenInFront } from '@/core/screen/useScreenInFront';
import { modalExit } from '@/platform/animation';
import { usePressPause } from '@/platform/pressPause';
import { ModalEntries } from './modalEntries';

interface AppModalProps extends ModalProps {
  /** Only for the dialog of the permission introduction, which holds the popup queue itself. */
  permissionIntroduction?: boolean;
}

/**
 * All modals of the apps. A modal is hidden while another screen is in front, such as an offer. An ordinary modal is
 * also hidden while a flow holds the popup queue, and the permission introduction waits until it is closed.
 * `useModalEntry` keeps what the user has entered while the modal is hidden.
 */
export function AppModal({ visible = true, permissionIntroduction = false, children, ...modal }: AppModalProps) {
  const isOpen = useScreenInFront() && visible;
  const openAsOrdinary = isOpen && !permissionIntroduction;
  const heldBack = useSyncExternalStore(
    openAsOrdinary ? subscribePopupSequences : subscribeToNothing,
    isPopupSequenceActive,
  );
  const isShown = isOpen && (permissionIntroduction || !heldBack);
  const [entries] = useState(() => new Map<string, unknown>());
  usePressPause(isShown);

  useLayoutEffect(() => {
    if (openAsOrdinary) return blockPermissionIntroduction();
  }, [openAsOrdinary]);
  useLayoutEffect(() => {
    if (!visible) entries.clear();
  }, [visible, entries]);

  return (
    <Modal
      statusBarTranslucent // edge to edge, like the app's own window
      navigationBarTranslucent
      {...modal}
      visible={isShown}
      animationType={(!isShown && modalExit) || modal.animationType}
      supportedOrientations={ALL_ORIENTATIONS}
    >
      <SafeAreaProvider>
        <ModalEntries value={entries}>{children}</ModalEntries>
      </SafeAreaProvider>
    </Modal>
  );
}

const subscribeToNothing = () => () => {};

const ALL_ORIENTATIONS: ModalProps['supportedOrientations'] = [
  'portrait',
  'portrait-upside-down',
  'landscape-left',
  'landscape-right',
];
