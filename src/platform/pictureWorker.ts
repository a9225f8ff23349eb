// Runs beside the page in browsers: a photo of twelve megapixels would hold it up for a second on a slow machine.
import { type PictureOrder, reencodeContent } from './pictureWork';

self.onmessage = async ({ data }: MessageEvent<PictureOrder>) => self.postMessage(await reencodeContent(data));
