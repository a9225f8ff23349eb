let cover: HTMLElement | undefined;

/**
 * Browsers press by clicks, which pass the app's root. So the styles in `public/index.html` keep them from all that can be
 * pressed, and something clear lies over the spot.
 */
export function markPressPause(until: number, spot: { x: number; y: number; until: number } | null): void {
  wearUntil(until, document.documentElement, 'press-pause');
  if (!spot) return;
  cover ??= document.body.appendChild(document.createElement('div'));
  cover.style.translate = `${spot.x}px ${spot.y}px`;
  wearUntil(spot.until, cover, 'press-cover');
}

const undressing = new Map<HTMLElement, ReturnType<typeof setTimeout>>();

function wearUntil(moment: number, element: HTMLElement, className: string) {
  const leftMs = moment - performance.now();
  element.classList.toggle(className, leftMs > 0);
  clearTimeout(undressing.get(element));
  undressing.set(
    element,
    setTimeout(() => element.classList.remove(className), leftMs),
  );
}
