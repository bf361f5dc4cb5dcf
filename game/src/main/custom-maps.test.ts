/*
 * Writes the yard as a glb in memory, opens one game on it through the src parameter, and measures
 * that world against the constants the yard was built from. The tests share this game and depend
 * on their order: the crates are compared with their places in the model before a later test drops
 * them on the hill.
 */
import { Box3, type BufferGeometry, Mesh, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { writeModel } from '../../../tools/assets/model-file';
import { CRATES, HILL, HUT, nodes, RAMP } from '../../../tools/maps/yard';
import { openGame } from './scene';

/** Each object has one part without corners more, as the format allows. */
const yard = await writeModel(nodes(), 1, [], ({ meshes = [] }) => {
  // A part without attributes has nothing to draw, and the import has to get past it.
  for (const { primitives } of meshes) primitives.push({ attributes: {} });
});
/**
 * Base64 may hold a plus sign, which a query would read as a space, so the address is encoded once
 * more below.
 */
const file = `data:model/gltf-binary;base64,${Buffer.from(yard).toString('base64')}`;
const { game, play, until, faults } = await openGame(
  `?test=scenes&npc=0&map=custom&src=${encodeURIComponent(file)}`,
);

test('each crate is a body that bears its own look alone', () => {
  const crates = game.containers!.list.map(({ pos, mesh }) => {
    // The box is taken from the crate's own corners: had its mesh taken in a neighbour's, it would
    // measure more than 1 m.
    const box = new Box3().setFromBufferAttribute(mesh.geometry.getAttribute('position') as never);
    return [...pos.toArray(), ...box.getSize(new Vector3()).toArray()];
  });
  const size = [1, 1, 1].map((m) => expect.closeTo(m, 1));
  const expected = CRATES.map((at) => [...at.map((m) => expect.closeTo(m, 1)), ...size]);
  expect(crates).toEqual(expected);
});

test('the model is drawn at once for each material, and a mirrored statue shows its outside', () => {
  const meshes = game.world.visual!.children.filter((each) => each instanceof Mesh);
  expect(meshes.length).toBeLessThan(10);
  const bronze = meshes.find(({ material }) => material.name === 'bronze');
  // One statue stands on each side of x = 0. Mirroring turns the winding of triangles round, which
  // would make one volume negative.
  const volumes = [-1, 1].map((side) => volume(bronze!.geometry, side));
  // Each is compared with the other, so this asks only that they are equal; the next check adds
  // the sign.
  expect(volumes).toEqual([expect.closeTo(volumes[1], 3), expect.closeTo(volumes[0], 3)]);
  expect(volumes[0]).toBeGreaterThan(0.5);
});

/** m3 of what stands on one side of the yard; negative when its faces look inwards. */
function volume({ index, attributes: { position } }: BufferGeometry, side: number): number {
  const corners = [new Vector3(), new Vector3(), new Vector3()];
  const [a, b, c] = corners;
  let sum = 0;
  // Three corners make a triangle, read through the index if there is one and straight from the
  // positions if not.
  for (let i = 0; i < (index?.count ?? position.count); i += 3) {
    for (const [n, corner] of corners.entries()) {
      corner.fromBufferAttribute(position, index?.getX(i + n) ?? i + n);
    }
    // The signed volume of the tetrahedron between triangle and origin; over a closed surface
    // these add up to what it encloses. The first corner alone decides the side, so no triangle
    // may cross x = 0.
    if (side * a.x > 0) sum += a.dot(b.cross(c)) / 6;
  }
  return sum;
}

test('people see through the window in the hut, and nobody walks through it', () => {
  const { world } = game;
  const normal = new Vector3();
  // From 1 m in front of the hut's wall, at a height of 1.5 m, looking along z: the sight passes,
  // while the solid ray stops after about 1 m.
  const from = [(HUT.x[0] + HUT.x[1]) / 2, 1.5, HUT.z[0] - 1] as const;
  expect(world.look(...from, 0, 0, 1, 2, normal)).toBe(Number.POSITIVE_INFINITY);
  expect(world.raycast(...from, 0, 0, 1, 2, normal)).toBeCloseTo(1, 0);
});

/** Somebody at (x, z) walks from place to place. Returns how high they stand at each. */
function walk([x, z]: readonly number[], ...places: (readonly [x: number, z: number])[]): number[] {
  // The same person walks the whole way, each place being reached from the one before.
  const h = game.spawn(x, z, 0, game.world.groundAt(x, z, 3));
  return places.map(([toX, toZ]) => {
    const dest = new Vector3(toX, 0, toZ);
    h.script = () => {
      h.brain._steer(dest, 2.6, 0.2);
      return true;
    };
    const { root } = h.loco;
    expect(until(() => Math.hypot(toX - root.x, toZ - root.z) < 0.4, 25)).toBe(true);
    // Arriving is not enough: a fall or a fright on the way would show here.
    expect(h.state).toBe('calm');
    return root.y;
  });
}

test('somebody walks up the ramp, over the hill and into the hut', () => {
  const door = (HUT.door[0] + HUT.door[1]) / 2;
  const heights = walk([4, 11], [0, RAMP.end + 1.5], HILL.at, [door, HUT.z[0] + 2]);
  expect(heights).toEqual([RAMP.height, HILL.height, 0].map((y) => expect.closeTo(y, 1)));
});

test('whoever falls on the hill lies on it, and a crate comes to rest there', () => {
  const [x, z] = HILL.at;
  const ground = (dx: number, dz: number) => heightOnHill(Math.hypot(dx, dz));
  const crates = game.containers!.list;
  // Spread out so that they don't land on each other: the first at -3.8, -3 from the top, the
  // second at 3.2, -1.
  for (const [i, crate] of crates.entries()) crate.placeAt({ x: x + 7 * i - 3.8, y: 4, z: z + 2 * i - 3 });
  game.containers!.wakeAll();
  for (let i = 0; i < 8; i++) {
    // i is an angle in radians, so the eight lie around a circle of 4 m, and the shove below goes
    // in yet another direction.
    const [dx, dz] = [4 * Math.cos(i), 4 * Math.sin(i)];
    const h = game.spawn(x + dx, z + dz, i, ground(dx, dz));
    const { rag, def } = h;
    h.onShove(3 * Math.cos(2 * i), 3 * Math.sin(2 * i), 4, 'body');
    play('wait 2');
    // Every point of the body is held against the ground right below it, since the slope differs
    // from limb to limb; 12 cm of sinking is allowed.
    for (let o = 0; o < 3 * def.NP; o += 3)
      expect(rag.x[o + 1]).toBeGreaterThan(ground(rag.x[o] - x, rag.x[o + 2] - z) - 0.12);
  }
  for (const { pos } of crates) expect(pos.y).toBeGreaterThan(ground(pos.x - x, pos.z - z) + 0.4);
});

/**
 * Full height at the middle, half of it at half the radius and 0 at the rim, level at both ends.
 */
const heightOnHill = (r: number): number =>
  r > HILL.radius ? 0 : (HILL.height / 2) * (1 + Math.cos((Math.PI * r) / HILL.radius));

test('the bus drives over the hill, not through it', () => {
  const [bus] = game.cars;
  play(`car bus ${HILL.at[0] - 1},${HILL.at[1] - 14}; drive; key KeyW 6`);
  // A bus that went through the hill would stay low, so the height is asked for before the far
  // side.
  expect(until(() => bus.pos.y > 0.7 * HILL.height, 6)).toBe(true);
  expect(until(() => bus.pos.z > HILL.at[1] + HILL.radius, 6)).toBe(true);
});

test('the eye rises evenly up the ramp', () => {
  play(`player 0,${RAMP.foot + 1.5},180; wait 0.5; key KeyW 4`);
  const eyes: number[] = [];
  for (let n = 0; n < 80; n++) {
    play('wait 0.05');
    eyes.push(game.camera.position.y);
  }
  expect(eyes[0]).toBeCloseTo(1.62, 1);
  expect(eyes.at(-1)).toBeCloseTo(1.62 + RAMP.height, 1);
  // The slice starts one sample later, so eyes[i] is the sample before y.
  const rises = eyes.slice(1).map((y, i) => y - eyes[i]);
  expect(Math.min(...rises)).toBeGreaterThan(-0.04); // the head nods with each step
  // A jump on to the ramp in one go would exceed 0.1 m within 0.05 s.
  expect(Math.max(...rises)).toBeLessThan(0.1);
});

test('the lab opens in place of a map that cannot be built', async () => {
  const { Game } = await import('../game');
  const { customMap } = await import('../world/maps/custom/map');
  const { buildPage } = await import('./systems');
  const other = new Game();
  buildPage(other, customMap); // it was prepared once, for the yard
  expect(other.world.map).toBe('lab');
  // The splice also empties the shared list, as this one fault is wanted.
  expect(faults.splice(0)).toEqual([expect.stringContaining('not prepared')]);
});
