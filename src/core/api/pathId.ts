/**
 * Encodes an id as one segment of a request's path. Ids also come from links and push messages. An empty id, "." or ".."
 * would lead to another address, so it throws.
 */
export function pathId(id: string): string {
  if (!id || id === '.' || id === '..') throw new Error('Mã không hợp lệ.');
  return encodeURIComponent(id);
}
