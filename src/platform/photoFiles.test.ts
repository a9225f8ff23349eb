import { expect, test } from '@jest/globals';
import { cacheFolder, fileInfo, makeFolder, writeText } from './files';
import { deleteEarlierPhotos } from './photoFiles';

test('the photos of an earlier run go once, and never those of this one', async () => {
  const take = async () => {
    const file = `${cacheFolder}ImageManipulator/identity-card.jpg`;
    await makeFolder(`${cacheFolder}ImageManipulator/`);
    await writeText(file, 'a photo');
    return file;
  };
  const earlier = await take();
  await deleteEarlierPhotos();
  expect((await fileInfo(earlier)).exists).toBe(false);

  const own = await take();
  await deleteEarlierPhotos();
  expect((await fileInfo(own)).exists).toBe(true);
});
