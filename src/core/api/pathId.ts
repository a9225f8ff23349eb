/**
 * An id as one segment of a request's path. Ids also come from links and pushes: an empty one or a dot segment would
 * lead to another address, so it fails like the request that it was meant for.
 */
export function pathId(id: string): string {
  if (!id || id === '.' || id === '..') throw new Error('Mã không hợp lệ.');
  return encodeURIComponent(id);
}
