/*
 * Runs loadLongGuns with a stubbed loader, stubbed frames and bare holders, and notes which kind
 * arrives in which frame. All guns share one loaded file, so what is tested is order, spacing and
 * failure, not how a model looks.
 */
import { BoxGeometry, Group, Mesh } from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { expect, test, vi } from 'vitest';
import { GLB_GUNS } from '../weapons/long-guns/gun-models';
import { loadLongGuns } from './models';

test('long guns arrive in their order, one a frame, and one that is missing holds up none', async () => {
  const file = { scene: new Group().add(new Mesh(new BoxGeometry())) };
  vi.spyOn(GLTFLoader.prototype, 'loadAsync').mockImplementation((url) =>
    url === 'models/shotgun.glb' ? Promise.reject(new Error('404')) : Promise.resolve(file as never),
  );
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  let frame = 0;
  // The count goes up before the callback runs. Two models handed over in one frame would thus
  // bear the same number, and the set of frames below would be smaller than the list of arrivals.
  vi.stubGlobal('requestAnimationFrame', (next: () => void) => setTimeout(() => [frame++, next()]));
  const arrived: [kind: string, frame: number][] = [];

  await loadLongGuns({
    longGuns: { setModel: (kind) => arrived.push([kind, frame]) },
    viewTool: { setFlamerModel: () => arrived.push(['firegun', frame]) },
    taser: { setModel: () => arrived.push(['taser', frame]) },
    launcher: { setModel: () => arrived.push(['rocket', frame]) },
    itemGun: { setModel: () => arrived.push(['itemgun', frame]) },
  });
  expect(arrived.map(([kind]) => kind)).toEqual(Object.keys(GLB_GUNS).filter((id) => id !== 'shotgun'));
  expect(new Set(arrived.map(([, at]) => at)).size).toBe(arrived.length);
  expect(told).toHaveBeenCalledExactlyOnceWith('models/shotgun.glb', expect.any(Error));
  vi.unstubAllGlobals();
});
