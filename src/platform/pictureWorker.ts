// A worker for browsers: a photo of twelve megapixels would block the page for a second on a slow machine.
import { type PictureOrder, reencodeContent } from './pictureWork';

self.onmessage = async ({ data }: MessageEvent<PictureOrder>) => self.postMessage(await reencodeContent(data));
