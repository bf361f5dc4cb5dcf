/*
 * Writes small models to bytes, loads them back with three's own loader and compiles them within a
 * World, so that naming, sorting and geometry are tested together. Each test gets its records, its
 * world and the meshes under W.deco from one helper. A second helper sends a ray down through
 * those meshes, which tells what counts as still cabin and what was taken out to move or collide.
 * The expected heights follow from the sizes of the two boxes that the tests share.
 */
import { BoxGeometry, Mesh, Raycaster, Vector3 } from 'three';
import { type GLTF, GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { expect, test } from 'vitest';
import { type ModelNode, writeModel } from '../../../../../../tools/assets/model-file';
import { emptyCourse } from '../../../course';
import { World } from '../../../world';
import { AB } from '../outline';
import { compileAirbus } from './compile';
import type { CabinModel } from './records';

/**
 * Its top lies 0.2 above its node, which is where most of the expected heights come from.
 */
const shape = new BoxGeometry(0.4, 0.4, 0.4);
/**
 * A different geometry, so it can't share a batch with `shape`.
 */
const other = new BoxGeometry(0.5, 0.3, 0.1);

async function compiled(
  nodes: readonly ModelNode[],
): Promise<{ W: World; model: CabinModel; drawn: Mesh[] }> {
  // The copy has a buffer of exactly its own length. A view into a larger buffer would hand the
  // loader bytes that aren't the model's.
  const bytes = Uint8Array.from(await writeModel(nodes, 1));
  const file: GLTF = await new GLTFLoader().parseAsync(bytes.buffer, '');
  let model: CabinModel | null = null;
  const build = (W: World) => {
    // With the file passed in, the default isn't evaluated, so nothing has to be fetched first.
    // The `model!` below relies on the World having called this.
    model = compileAirbus(W, AB, file);
    return emptyCourse();
  };
  const W = new World(null, null, { id: 'trial', build });
  const drawn: Mesh[] = [];
  W.deco.traverse((mesh) => {
    if (mesh instanceof Mesh) drawn.push(mesh);
  });
  return { W, model: model!, drawn };
}

/** Where a line down the middle of a place meets what never moves. */
function seenFromAbove(drawn: readonly Mesh[], x: number, z: number): number[] {
  const ray = new Raycaster(new Vector3(x, 9, z), new Vector3(0, -1, 0));
  // Rounded to centimetres, since the sums of decimals are rarely exact.
  return drawn.flatMap((mesh) =>
    ray.intersectObject(mesh).map(({ point }) => Math.round(100 * point.y) / 100),
  );
}

test('nodes become what their names say, whatever they hang from', async () => {
  const { W, model, drawn } = await compiled([
    { name: 'seat__12C.001', at: [1, 0.4, -0.5], parts: [{ name: 'cushion', shape }] },
    { name: 'seat__FO', at: [12, 0.4, 0.5] },
    { name: 'seat__CAPT', at: [12, 0.4, -0.5] },
    { name: 'Seat__1A', shape, at: [3, 0, 0] },
    { name: 'chair__1A', shape, at: [4, 0, 0] },
    {
      name: 'door__L1',
      shape,
      at: [5, 1, -1.9],
      parts: [
        { name: 'handle', shape, at: [0, 0, 0.8] },
        { name: 'col__handle', shape, at: [2, 0, 0], parts: [{ name: 'bin__L1', shape }] },
      ],
    },
    { name: 'btn__agent2b', shape },
    { name: 'btn__ap', shape },
    { name: 'mask__L03_1', shape },
    { name: 'mask__CAPT', shape },
  ]);
  // The '.001' is dropped from the id, and rows count from zero: 12 becomes 11.
  expect(model.seats).toMatchObject([{ id: '12C', row: 11, col: 0, side: -1, x: 1, y: 0.4 }]);
  expect(model.pilotSeats.map(({ id }) => id)).toEqual(['CAPT', 'FO']);
  expect(W.seats).toEqual([...model.seats, ...model.pilotSeats]);
  expect(model.buttons).toMatchObject([{ kind: 'agent', eng: 1, n: 1 }, { kind: 'ap' }]);
  expect(model.masks).toMatchObject([
    { psuId: 'L03', pilot: -1 },
    { psuId: 'CAPT', pilot: 0 },
  ]);

  // The seat stands at 0.4 and its cushion's top is 0.2 higher.
  expect(seenFromAbove(drawn, 1, -0.5)).toContain(0.6); // belongs to the cabin, not to who sits there
  // Names with an unknown role, which a capital letter is enough for, are drawn as plain cabin.
  expect(seenFromAbove(drawn, 3, 0)).toContain(0.2);
  expect(seenFromAbove(drawn, 4, 0)).toContain(0.2);
  // The handle hangs at z -1.9 + 0.8 = -1.1 and belongs to the door, so it isn't among the still
  // meshes.
  expect(seenFromAbove(drawn, 5, -1.1)).toEqual([]); // flies off with the door
  // A collider isn't drawn, and nothing below it is sorted: the bin that hangs from it isn't
  // listed either.
  expect(seenFromAbove(drawn, 7, -1.9)).toEqual([]);
  expect(model.bins).toEqual([]);
  // The collider's middle is at y 1, inherited from the door, and its top at 1.2.
  expect(W.groundAt(7, -1.9, 2)).toBeCloseTo(1.2);
  expect(W.groundAt(5, -1.88, 2)).toBeCloseTo(1.2); // shut
});

test('parts that look alike are drawn together', async () => {
  const { model } = await compiled([
    { name: 'bin__L1', shape, at: [1, 2, -1] },
    { name: 'bin__L2', shape, at: [2, 2, -1], extras: { open_deg: 30 } },
    { name: 'bin__R1', shape: other, at: [1, 2, 1] },
    { name: 'item__bag_1', shape },
    { name: 'item__bag_2', shape, at: [1, 0, 0] },
    { name: 'item__bag_big', shape, size: [2, 2, 2], extras: { brake: true } },
  ]);
  const [a, b, c] = model.bins;
  expect([a.batch === b.batch, a.batch === c.batch]).toEqual([true, false]);
  expect([a.i, b.i, c.i]).toEqual([0, 1, 0]);
  const degrees = model.bins.map(({ openRad }) => Math.round((180 / Math.PI) * openRad));
  // The usual 80 takes its sign from the side; the modelled 30 is negated.
  expect(degrees).toEqual([-80, -30, 80]);
  // The big bag has the same geometry at twice the size, and that needs a second template.
  expect(model.tpls.map(({ half }) => half.x.toFixed(2))).toEqual(['0.20', '0.40']);
  expect(model.items.map(({ kind, brake }) => `${kind} ${brake}`)).toEqual([
    'bag false',
    'bag false',
    'bag true',
  ]);
});

test('a mirrored shape still shows its outside', async () => {
  const { drawn } = await compiled([{ name: 'wall', shape, size: [1, 1, -1] }]);
  // Off the middle, where the ray would run along the edge between the top's two triangles and
  // could hit both. If mirroring left the winding reversed, it would meet the lower face at -0.2
  // instead.
  expect(seenFromAbove(drawn, 0.1, 0.05)).toEqual([0.2]); // the lower face looks away
});
