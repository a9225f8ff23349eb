let cover: HTMLElement | undefined;

/**
 * Browsers press by clicks, which pass the app's root. So the styles in `public/index.html` keep them from all that can be
 * pressed, and something clear lies over the spot.
 */
export function markPressPause(paused: boolean, spot: { x: number; y: number } | null): void {
  document.documentElement.classList.toggle('press-pause', paused);
  if (!cover) {
    cover = document.createElement('div');
    cover.className = 'press-cover';
    document.body.append(cover);
  }
  cover.hidden = !spot;
  if (spot) cover.style.translate = `${spot.x}px ${spot.y}px`;
}
