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
 * Around the home: start-up learns from here when it can be shown. That is once the rider's ride has been looked for, this
 * build is known to be good enough, and the pictures are there. The home itself is not drawn again for any of them.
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

/** A picture that the first look at the home waits for. */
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
