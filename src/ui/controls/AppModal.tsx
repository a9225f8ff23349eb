import { useLayoutEffect, useSyncExternalStore } from 'react';
import { Modal, type ModalProps } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { blockPermissionIntroduction } from '@/core/permissions/introductionBlockers';
import { isPopupSequenceActive, subscribePopupSequences } from '@/core/popups/popupSequence';

interface AppModalProps extends ModalProps {
  /** Only for the dialog of the permission introduction, which holds the popup queue itself. */
  permissionIntroduction?: boolean;
}

/**
 * Every modal of the apps. While a flow holds the popup queue, ordinary modals are hidden;
 * while an ordinary modal is open, the permission introduction waits.
 */
export function AppModal({ visible = true, permissionIntroduction = false, children, ...modal }: AppModalProps) {
  const openAsOrdinary = visible && !permissionIntroduction;
  const heldBack = useSyncExternalStore(
    openAsOrdinary ? subscribePopupSequences : subscribeToNothing,
    isPopupSequenceActive,
  );

  useLayoutEffect(() => {
    if (openAsOrdinary) return blockPermissionIntroduction();
  }, [openAsOrdinary]);

  return (
    <Modal
      statusBarTranslucent // edge to edge, like the app's own window
      navigationBarTranslucent
      {...modal}
      visible={visible && (permissionIntroduction || !heldBack)}
      supportedOrientations={ALL_ORIENTATIONS}
    >
      <SafeAreaProvider>{children}</SafeAreaProvider>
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
