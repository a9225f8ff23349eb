/** A photo for the pages of this gallery, as a data address. */
export function samplePhoto(width: number, height: number, text: string, color = '#2E7D6B'): string {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  const pen = canvas.getContext('2d');
  if (!pen) return '';
  pen.fillStyle = color;
  pen.fillRect(0, 0, width, height);
  pen.fillStyle = 'rgba(255,255,255,0.25)';
  pen.fillRect(width * 0.08, height * 0.12, width * 0.26, height * 0.5);
  pen.fillStyle = '#FFFFFF';
  pen.font = `600 ${Math.round(height / 10)}px sans-serif`;
  pen.fillText(text, width * 0.4, height * 0.4, width * 0.55);
  return canvas.toDataURL('image/jpeg');
}
