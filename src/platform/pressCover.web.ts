import { SOS_ID } from './sosId';

/**
 * Browsers press by clicks, which the app's root cannot refuse. So an invisible layer catches all but those for SOS.
 */
export function coverPresses({ x, y }: { x: number; y: number }, radius: number, ms: number): void {
  const cover = document.createElement('div');
  cover.style.cssText = `position: fixed; z-index: 10000; border-radius: 50%;
    left: ${x - radius}px; top: ${y - radius}px; width: ${2 * radius}px; height: ${2 * radius}px`;
  cover.onclick = ({ clientX, clientY }) => {
    const covered = document.elementsFromPoint(clientX, clientY) as HTMLElement[];
    covered.find(({ id }) => id === SOS_ID)?.click();
  };
  document.body.append(cover);
  setTimeout(() => cover.remove(), ms);
}
