import { cacheFolder, downloadFile, writeBase64 } from '@/platform/files';
import { canShareFiles, shareFile, shareText } from '@/platform/share';

export const PNG_DATA = 'data:image/png;base64,';

/**
 * Offers to save a QR picture through the phone's sharing. `source` is the picture as a data address, or an address to
 * download it from. If files cannot be shared, only the message is.
 */
export async function downloadQrImage(source: string, fileName: string, message?: string): Promise<void> {
  if (!cacheFolder) throw new Error('Không mở được vùng lưu ảnh.');
  const name = fileName.replace(/[^A-Za-z0-9_-]/g, '_').slice(0, 40) || 'zuvo-qr';
  const file = `${cacheFolder}${name}.png`;
  const isPicture = source.startsWith(PNG_DATA);
  if (isPicture) await writeBase64(file, source.slice(PNG_DATA.length));
  else if ((await downloadFile(source, file)) !== 200) throw new Error('The picture was refused.');

  if (await canShareFiles()) {
    return shareFile(file, { mimeType: 'image/png', UTI: 'public.png', dialogTitle: 'Lưu mã QR' });
  }
  await shareText(message ?? (isPicture ? 'Mã QR giới thiệu zuvo' : source), 'Tải mã QR');
}
