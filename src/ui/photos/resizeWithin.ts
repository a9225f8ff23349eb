/** The new size of the longer side, so that a photo stays within its limit. The other side follows. */
export function resizeWithin(
  longEdge: number,
  { width, height }: { width?: number; height?: number },
): { width: number } | { height: number } | undefined {
  if (!width || !height || !(width > 0 && height > 0)) return undefined;
  if (Math.max(width, height) <= longEdge) return undefined;
  return width >= height ? { width: longEdge } : { height: longEdge };
}
