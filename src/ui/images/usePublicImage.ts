import { useEffect, useState } from 'react';
import type { ImageSourcePropType } from 'react-native';
import { useAppActive } from '@/core/screen/useAppActive';
import { mediaUrl, publicImageUrl } from './mediaSources';
import { invalidatePublicImage, subscribePublicImage } from './publicImageCache';

/**
 * What an image component shows for a server picture: its kept file, its network address,
 * or `fallbackSource` when neither can be shown. `onError` takes the component's load errors.
 */
export function usePublicImage(path: string | null | undefined, fallbackSource?: ImageSourcePropType) {
  const address = path ? mediaUrl(path) : null;
  const cacheable = publicImageUrl(address);
  const appActive = useAppActive();
  const [delivered, setDelivered] = useState<{ address: string; uri: string } | null>(null);
  const [failedAddress, setFailedAddress] = useState<string | null>(null);
  if (failedAddress !== null && failedAddress !== address) setFailedAddress(null); // another picture is tried again

  useEffect(() => {
    if (!cacheable || !appActive) return;
    return subscribePublicImage(cacheable, (file) => setDelivered({ address: cacheable, uri: file ?? cacheable }));
  }, [cacheable, appActive]);

  const failed = address !== null && failedAddress === address;
  const available = cacheable ? (delivered?.address === cacheable ? delivered.uri : null) : address;
  const shown = failed ? null : available;

  const onError = () => {
    if (!shown) return;
    if (cacheable && shown !== cacheable) {
      // the kept file has failed: try the network address
      invalidatePublicImage(cacheable);
      setDelivered({ address: cacheable, uri: cacheable });
    } else {
      setFailedAddress(address);
    }
  };

  return { source: shown ? { uri: shown } : fallbackSource, failed, onError };
}
