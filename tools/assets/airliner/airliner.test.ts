/*
 * Builds the airliner once, in memory, and checks the finished world rather than the source
 * shapes. The bytes from make() are parsed as glTF and compiled inside a World, whose build step
 * hands the compiled model out through an array. The meshes are then gathered from the world's
 * scene, so the tests share one world, one model and two mesh lists. Most checks cast rays at
 * those lists; the aisle is tested against the world's own collision.
 */
import { Mesh, Raycaster, Vector3 } from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { expect, test } from 'vitest';
import { emptyCourse } from '../../../game/src/world/course';
import { compileAirbus } from '../../../game/src/world/maps/airliner/model/compile';
import type { CabinModel } from '../../../game/src/world/maps/airliner/model/records';
import { AB } from '../../../game/src/world/maps/airliner/outline';
import { skyDome } from '../../../game/src/world/maps/airliner/sky-dome';
import { World } from '../../../game/src/world/world';
import { make } from './airliner';

/**
 * The copy gets a buffer of its own, so bytes.buffer below holds the model and nothing else, even
 * if make() returned a view into a larger buffer.
 */
const bytes = Uint8Array.from(await make());
const file = await new GLTFLoader().parseAsync(bytes.buffer, '');
const models: CabinModel[] = [];
const W = new World(null, null, {
  id: 'trial',
  build(world) {
    models.push(compileAirbus(world, AB, file));
    return emptyCourse();
  },
});
const [model] = models;
const outAndIn: Mesh[] = []; // the hull with all that is fixed to it
W.deco.traverse((mesh) => {
  if (mesh instanceof Mesh && !mesh.material.transparent) outAndIn.push(mesh);
});
const cabin = outAndIn.filter(({ castShadow }) => castShadow);

/**
 * normalize() changes the vector it is given, so callers that need theirs again pass a clone.
 * Nothing further than 3 from the start counts.
 */
const meets = (from: Vector3, way: Vector3) =>
  new Raycaster(from, way.normalize(), 0, 3).intersectObjects(cabin).length > 0;

test('it has all that can be worked, hit and looked through', () => {
  const ids = (list: readonly { id: string }[]) => list.map(({ id }) => id).sort();
  expect(ids(model.windshields)).toEqual(['FL', 'FR', 'SL', 'SR']);
  expect(ids(model.doors)).toEqual(['L1', 'L2', 'R1', 'R2']);
  expect(ids(model.screens)).toEqual(['ewd', 'nd1', 'nd2', 'pfd1', 'pfd2', 'sd']);
  expect(ids(model.buttons)).toEqual(
    expect.arrayContaining(['ap', 'fire1', 'fire2', 'agent1a', 'agent1b', 'agent2a', 'agent2b', 'mw1']),
  );
  expect(
    [model.sticks, model.levers, model.pilotSeats, model.nacelles, model.fans].map((list) => list.length),
  ).toEqual([2, 2, 2, 2, 2]);
  for (const side of [-1, 1]) expect(model.windows.some((o) => o.row === 6 && o.side === side)).toBe(true);
  const lids = new Set(ids(model.psu));
  for (const { psuId, pilot } of model.masks) expect(pilot >= 0 || lids.has(psuId)).toBe(true);
  expect(
    model.crew.some(({ x }) => x < 0) && model.items.some(({ kind, p }) => kind === 'bag' && p.x < -11),
  ).toBe(true);
});

test('light comes in through each window, also from a high sun, and not through the roof', () => {
  const sun = skyDome().u.uSun.value;
  for (const { id, cx, cy, side } of model.windows) {
    // The id stands on both sides of the comparison so that a failure names the window.
    expect(`${id} ${meets(new Vector3(cx, cy, side * 1.7), new Vector3(0, 0, side))}`).toBe(`${id} false`);
    if (side > 0) expect(`${id} ${meets(new Vector3(cx, cy, 1.8), sun.clone())}`).toBe(`${id} false`);
  }
  const out = [-1, 1].flatMap((side) => [new Vector3(0, 0.5, side), new Vector3(0, 3, side)]);
  for (let x = AB.X0 + 0.1; x < AB.X1; x += 1.1) {
    for (const way of out)
      expect(`${x} ${way.y} ${meets(new Vector3(x, 1.3, 0), way.clone())}`).toBe(`${x} ${way.y} true`);
  }
});

test('who walks up the aisle meets nothing', () => {
  for (let x = AB.X0 + 1.2; x < 12; x += 0.1) {
    const p = { x, y: 0, z: 0 };
    // pushCircle works on p itself, so a p that keeps its values has met no obstacle.
    W.pushCircle(p, 0.2, 0.42);
    expect(p).toEqual({ x, y: 0, z: 0 });
  }
});

test('both pilots, and who stands behind them, see all six screens whole, and the ground over the nose', () => {
  const seated = model.pilotSeats.map(({ x, y, z }) => new Vector3(x - 0.06, y + 0.95, z));
  for (const eye of [...seated, new Vector3(11.8, 1.62, 0)]) {
    for (const { id, w, h, mat } of model.screens) {
      // Corners lie just inside the rim, 0.49 instead of 0.5, and 0.002 off the surface, so that a
      // ray ending there doesn't count the screen itself as an obstacle.
      const corners = [-0.49, 0.49].flatMap((u) =>
        [-0.49, 0.49].map((v) => new Vector3(u * w, v * h, 0.002)),
      );
      for (const corner of corners) {
        const way = corner.applyMatrix4(mat).sub(eye);
        const sight = new Raycaster(eye, way.clone().normalize(), 0, way.length());
        expect(`${id} ${sight.intersectObjects(outAndIn).length}`).toBe(`${id} 0`);
      }
    }
    // An eye at z = 0 would have sign 0 and look straight ahead; the fallback of 1 gives it the
    // same slight sideways lean as a pilot.
    const down = new Raycaster(eye, new Vector3(1, -0.2, 0.1 * Math.sign(eye.z || 1)).normalize());
    expect(down.intersectObjects(outAndIn)).toEqual([]);
  }
});
