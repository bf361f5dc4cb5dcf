/*
 * Gives the photo module a stored string whose image fails to load: the material already handed
 * out must turn invisible, later requests must give null, and the stored entry must remain.
 */
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => vi.unstubAllGlobals());

test('a stored photo that is no picture is not worn, and stays stored', async () => {
  const store = new Map([['quv.yoxi.photo', 'data:image/jpeg;base64,AAAA']]);
  const images: { onerror?: () => void }[] = [];
  vi.stubGlobal('localStorage', { getItem: (key: string) => store.get(key) ?? null });
  vi.stubGlobal(
    'Image',
    class {
      constructor() {
        images.push(this);
      }
    },
  );
  // photo.ts keeps what it read in module variables, so it's imported afresh, after the stubs.
  vi.resetModules();
  const { getYoxiPhoto, yoxiPhotoMat } = await import('./photo');
  const worn = yoxiPhotoMat();
  expect(worn?.visible).toBe(true);
  images[0].onerror?.();
  expect([worn?.visible, yoxiPhotoMat(), getYoxiPhoto()]).toEqual([false, null, null]);
  expect(store.size).toBe(1);
});
