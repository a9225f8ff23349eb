import { useEffect, useEffectEvent, useState } from 'react';
import { Image } from 'react-native';
import type { RemoteImageProps } from './RemoteImage';

/** Browsers send no headers of ours with a picture, so the file is fetched with them and then shown from memory. */
export function RemoteImage({
  uri,
  headers,
  skipCache,
  onLoad,
  onError,
  ...look
}: RemoteImageProps): React.ReactElement {
  const [shown, setShown] = useState<string>();
  const loaded = useEffectEvent((size: { width: number; height: number }) => onLoad?.(size));
  const failed = useEffectEvent(() => onError?.());
  // Callers create the headers anew at each render, so only their content is compared.
  const headerLines = JSON.stringify(headers ?? {});

  useEffect(() => {
    const stop = new AbortController();
    let address: string | undefined;
    const load = async () => {
      const response = await fetch(uri, {
        headers: JSON.parse(headerLines),
        cache: skipCache ? 'reload' : 'default',
        signal: stop.signal,
      });
      if (!response.ok) throw new Error(`The picture was refused (${response.status}).`);
      const content = await response.blob();
      const picture = await createImageBitmap(content);
      const { width, height } = picture;
      picture.close(); // A decoded photo takes some 20 MB.
      if (stop.signal.aborted) return;
      address = URL.createObjectURL(content);
      setShown(address);
      loaded({ width, height });
    };
    load().catch(() => {
      if (!stop.signal.aborted) failed();
    });
    return () => {
      stop.abort();
      setShown(undefined);
      if (address) URL.revokeObjectURL(address);
    };
  }, [uri, headerLines, skipCache]);

  return <Image {...look} source={shown ? { uri: shown } : undefined} />;
}
