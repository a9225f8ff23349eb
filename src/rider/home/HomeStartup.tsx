import { createContext, type ReactNode, useCallback, useContext, useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import { useAppUpdateEntry } from '@/core/config/AppUpdateEntryProvider';
import { BundledPicture, type BundledPictureProps } from '@/platform/BundledPicture';
import { FirstScreenView } from '@/ui/controls/FirstScreenView';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { HomeIntroduction } from './HomeIntroduction';
import { HOME_PICTURES } from './homePictures';
import { useCompletedRideCleanUp, useRiderHomeFocus } from './useRiderHomeFocus';

const PICTURES = Object.keys(HOME_PICTURES).length;

/**
 * Tells the start-up when the home can be shown: once the rider's ride has been looked for, the app needs no update,
 * and the pictures are loaded. None of this redraws the home itself.
 */
export function HomeStartup({ children }: { children: ReactNode }) {
  const hasLookedForRide = useRiderHomeFocus();
  const { clearedAudience } = useAppUpdateEntry();
  const pictures = usePictures();
  useCompletedRideCleanUp();

  return (
    <>
      <PictureLoaded value={pictures.onPictureLoaded}>
        <FirstScreenView
          ready={hasLookedForRide && clearedAudience === 'rider' && pictures.isComplete}
          style={styles.page}
        >
          {children}
        </FirstScreenView>
      </PictureLoaded>
      <HomeIntroduction enabled={hasLookedForRide} />
    </>
  );
}

const PictureLoaded = createContext((_source: unknown) => {});

/** A picture that must be loaded before the home is shown. */
export function HomePicture(picture: BundledPictureProps) {
  const onLoaded = useContext(PictureLoaded);
  return <BundledPicture onLoadEnd={() => onLoaded(picture.source)} {...picture} />;
}

function usePictures() {
  const loaded = useRef(new Set<unknown>()).current;
  const [isComplete, setComplete] = useState(false);
  const onPictureLoaded = useCallback(
    (source: unknown) => {
      loaded.add(source);
      if (loaded.size === PICTURES) setComplete(true);
    },
    [loaded],
  );
  return { isComplete, onPictureLoaded };
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
