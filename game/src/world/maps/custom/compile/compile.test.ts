/*
 * Compiles small models, and a few larger ones, and checks the map that comes out. Most are
 * written as glTF bytes, loaded again with three's loader and passed through `compileBlender` and
 * `sanitizeCompiled`, so names, turns and scales arrive as they would from a real file. The
 * helpers at the top bring boxes and leaves into rounded numbers that can be compared. Some tests
 * call `collision` or `lookOf` directly, where a whole model would add nothing. Expected positions
 * follow from the sizes of the shared shapes and where each test puts them.
 */
import { Document, NodeIO } from '@gltf-transform/core';
import {
  BoxGeometry,
  type BufferGeometry,
  CylinderGeometry,
  DoubleSide,
  Mesh,
  MeshStandardMaterial,
  Quaternion,
  Ray,
  Raycaster,
  SphereGeometry,
  Texture,
  Vector3,
} from 'three';
import { type GLTF, GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { mergeGeometries, mergeVertices } from 'three/addons/utils/BufferGeometryUtils.js';
import { expect, test } from 'vitest';
import { type ModelNode, writeModel } from '../../../../../../tools/assets/model-file';
import { heightAt, hills } from '../../../../../../tools/maps/hills';
import { BUS, CRATES, HUT, PANE, PERSON, POOL, yard } from '../../../../../../tools/maps/yard';
import { BOX_NUMBERS, type CompiledMap, HIDDEN } from '../format';
import { applyGlbT } from '../placement';
import { sanitizeCompiled } from '../sanitize';
import { collision } from './collision';
import { compileBlender } from './compile';
import { lookOf } from './look';
import { unitsOf } from './units';

const cube = new BoxGeometry(1, 1, 1);
const leaf = new BoxGeometry(1, 2, 0.05);
const glass = new BoxGeometry(0.6, 0.8, 0.02);
const about = (angle: number) => new Quaternion().setFromAxisAngle(new Vector3(0, 1, 0), angle).toArray();

/**
 * The copy gives a buffer that holds these bytes and nothing else. `bytes` could be a view into a
 * larger one, whose `buffer` would bring its neighbours along.
 */
const load = async (bytes: Uint8Array): Promise<GLTF> =>
  new GLTFLoader().parseAsync(Uint8Array.from(bytes).buffer, '');

/**
 * Both steps write into the same `report`, so a test sees the complaints of the compiler and of
 * the sanitizer in one list.
 */
function compile({ scene, parser }: GLTF, objects?: object, settings?: object) {
  const { compiled, report, nodes } = compileBlender(scene, parser, objects, settings);
  return { map: sanitizeCompiled(compiled, report), report, nodes };
}

const compiled = async (nodes: readonly ModelNode[], objects?: object, settings?: object) =>
  compile(await load(await writeModel(nodes, 1)), objects, settings);

/**
 * The corners only, without colour and flags, rounded to a millimetre so that they can be compared
 * exactly.
 */
const boxesOf = ({ boxes }: CompiledMap) =>
  Array.from({ length: boxes.length / BOX_NUMBERS }, (_, i) =>
    boxes.slice(i * BOX_NUMBERS, i * BOX_NUMBERS + 6).map((v) => Math.round(v * 1000) / 1000),
  );

/**
 * Adding 0 turns -0 into 0, which `toEqual` would tell apart.
 */
const rounded = (values: readonly number[]) => values.map((v) => Math.round(v * 100) / 100 + 0);

/** Both ends of a leaf or a pane, in plan. */
const ends = ({ x, z, w }: { x: number; z: number; w: number }, angle: number) =>
  rounded([x, z, x + w * Math.cos(angle), z - w * Math.sin(angle)]);

/** Middles of the boxes along x. */
const solidAt = (map: CompiledMap) => boxesOf(map).map(([x0, , , x1]) => (x0 + x1) / 2);

test('the yard stands where its author has put it', async () => {
  const file = await load(await yard());
  const { map, report } = compile(file);
  expect(report).toEqual([expect.stringContaining('costs performance')]); // the hill
  expect(map).toMatchObject({
    spawn: { x: 0, y: 0, z: 10, yaw: 0 },
    movables: CRATES.map(([x, , z]) => ({ x, z, node: 'MOVE_crate', mass: 150 })),
    cars: [{ kind: 'bus', x: BUS.at[0], z: BUS.at[2] }],
    windows: [{ sx: 2, look: { color: 0xcfe3ea, opacity: 0.25, tex: null } }],
    doors: [{ color: 0x9a6b3c }],
    water: { color: 0x2a7f8f, opacity: 0.55 },
  });
  expect(map.windows[0].sz).toBeCloseTo(0.03);
  // The pane is given by its middle and half its length, while the map keeps one end, a width and
  // a yaw. Comparing both ends checks all of these at once.
  const [x, z] = PANE.at;
  const [dx, dz] = [PANE.reach * Math.cos(PANE.turn), -PANE.reach * Math.sin(PANE.turn)];
  expect(ends(map.panes[0], map.panes[0].yaw)).toEqual(rounded([x - dx, z - dz, x + dx, z + dz]));
  // The last number of each box is its flags. They must be exactly `HIDDEN`, as the model itself
  // is what is drawn.
  expect(map.boxes.filter((_, i) => i % BOX_NUMBERS === BOX_NUMBERS - 1 && _ !== HIDDEN)).toEqual([]);
  const [door] = map.doors;
  // A cosine of -1 means that the leaf runs from its hinge towards negative x. Its width is 2 cm
  // less than a metre.
  expect([door.x, door.w, Math.cos(door.a0)].map((v) => +v.toFixed(3))).toEqual([HUT.door[1], 0.98, -1]);
  expect(map.npcs[0].heading).toBeCloseTo(PERSON.turn - Math.PI);
  expect(map.water.pools[0].floor).toBeCloseTo(POOL.bottom);

  // A bullet stops where the picture shows a wall
  const drawn: Mesh[] = [];
  file.scene.traverse((mesh) => {
    // These names are left out because the picture shows them but no static box is expected to
    // stop a ray there.
    if (!(mesh instanceof Mesh) || /^(DECO|MOVE|DOOR|WATER|GLASS)/.test(mesh.name)) return;
    // A ray may meet a face from behind, and the raycaster skips such hits on one-sided materials.
    mesh.material.side = DoubleSide;
    drawn.push(mesh);
  });
  const solid = boxesOf(map);
  let right = 0;
  const shots = 800;
  for (let i = 0; i < shots; i++) {
    const from = new Vector3(34 * Math.random() - 17, 2.3 + Math.random(), 28 * Math.random() - 15);
    const to = new Vector3(Math.random() - 0.5, -0.4 * Math.random(), Math.random() - 0.5).normalize();
    // The same 99 as in `firstBox`, so a ray that hits neither picture nor box counts as right.
    const seen = new Raycaster(from, to).intersectObjects(drawn, false)[0]?.distance ?? 99;
    if (Math.abs(seen - firstBox(solid, new Ray(from, to))) < 0.1) right++;
  }
  // The rays are random, so the share varies a little from run to run.
  expect(right / shots).toBeGreaterThan(0.97); // the others graze an edge
});

function firstBox(boxes: readonly number[][], { origin, direction }: Ray): number {
  const [o, d] = [origin.toArray(), direction.toArray()];
  let first = 99;
  for (const box of boxes) {
    // For each axis, the distances at which the ray enters and leaves the box's slab, sorted
    // because a negative direction swaps them.
    const ways = o.map((from, k) =>
      [(box[k] - from) / d[k], (box[k + 3] - from) / d[k]].sort((a, b) => a - b),
    );
    const near = Math.max(...ways.map(([a]) => a));
    // The ray is inside once it has entered the last slab and until it leaves the first. Entering
    // at 2, 1 and 0 and leaving at 5, 4 and 3 gives a hit at 2. A box around the origin has a
    // negative `near` and is passed over.
    if (near >= 0 && near <= Math.min(...ways.map(([, b]) => b))) first = Math.min(first, near);
  }
  return first;
}

/** Round, so that it takes many boxes. */
const hut = () => new Mesh(new CylinderGeometry(2, 2, 3, 30).translate(54, 1.5, 0));

/**
 * Where no box stands this is -Infinity, so a hole in the ground fails the comparison with the
 * height.
 */
const topAt = (boxes: readonly number[][], x: number, z: number): number =>
  Math.max(...boxes.filter((b) => x >= b[0] && x <= b[3] && z >= b[2] && z <= b[5]).map((b) => b[4]));

test('all of a wide country carries people, in coarser cells where there would be too many boxes', async () => {
  const wide = await load(await hills(100));
  const { map } = compile(wide);
  expect(map.boxes.length / BOX_NUMBERS).toBeGreaterThan(20_000);
  const limited = compile(wide, {}, { maxBoxes: 5000 }); // by the author
  // Put together by hand, so that it competes with the hills for the same boxes. It stands at x
  // from 52 to 56, beyond the places that are measured below.
  const house = { name: 'house', role: 'visual', reg: {}, object: wide.scene, meshes: [hut()] };
  const units = [...unitsOf(wide.scene, wide.parser, new Map()), house];
  const report: string[] = [];
  const coarse = collision(units, 0, 6000, { reach: 60 }, report);
  expect(coarse.length).toBeLessThan(6001);
  // Only the hills became coarser. An equal share would be 3000 boxes; the house needs fewer, and
  // what it leaves goes to the hills.
  expect(report.map((line) => line.split(':')[0])).toEqual(['hills']);
  for (const [boxes, near] of [
    [boxesOf(map), 0.1],
    [boxesOf(limited.map), 0.4],
    [coarse, 0.4],
  ] as const) {
    // 13 by 13 places. The odd start and step keep them from falling on the same spot of a cell
    // each time.
    for (let x = -49.7; x < 50; x += 8.3)
      for (let z = -49.7; z < 50; z += 8.3)
        expect(Math.abs(topAt(boxes, x, z) - heightAt(x, z))).toBeLessThan(near);
  }
});

test('each copy of a door has its own hinge and its own glass', async () => {
  // `side` tells at which edge the hinge is. The glass is shifted 0.1 towards it, so its middle is
  // 0.4 from the hinge in every copy.
  const door = (copy: string, x: number, side: number): ModelNode[] => [
    { name: `DOOR_front${copy}`, shape: leaf, at: [x, 1, 0] },
    { name: `HINGE_front${copy}`, at: [x + side * 0.5, 1, 0] },
    { name: `DGLASS_front${copy}`, shape: glass, at: [x + side * 0.1, 1.2, 0] },
  ];
  // Turned by its parent, which takes local x to world z: the hinge at 1.5 along x lands at z =
  // 1.5.
  const turned = { name: '', at: [9, 0, 0], turn: about(-Math.PI / 2), parts: door('.002', 1, 1) } as const;
  const { map } = await compiled([...door('', 0, 1), ...door('.001', 1.05, -1), turned]);
  expect(map.doors.map((one) => ends(one, one.a0))).toEqual([
    [0.5, 0, -0.48, 0],
    [0.55, 0, 1.53, 0],
    [9, 1.5, 9, 0.52],
  ]);
  for (const { kind, glass: pane } of map.doors) {
    expect(kind).toBe('glass');
    // From the hinge and the leaf's foot: 0.4 - 0.3 to 0.4 + 0.3 along the leaf, and 1.2 - 0.4 to
    // 1.2 + 0.4 in height.
    expect(pane?.map((v) => +v.toFixed(3))).toEqual([0.1, 0.8, 0.7, 1.6]);
  }
});

test('corners that are nowhere change nothing else', async () => {
  const file = await load(await yard());
  // Compiled before the corners are spoilt. The boxes are left out, since a lost corner may well
  // change those.
  const { boxes: _, ...sound } = compile(file).map;
  file.scene.traverse((mesh) => {
    if (mesh instanceof Mesh) mesh.geometry.attributes.position.setX(0, Number.NaN);
  });
  expect(compile(file).map).toMatchObject(sound);
});

test('glass bears the picture of its object', () => {
  const plain = new MeshStandardMaterial({ color: 0x336699, opacity: 0.4 });
  const pictured = new MeshStandardMaterial({ map: new Texture() });
  expect(lookOf([new Mesh(cube, plain)], 'a')).toEqual({ color: 0x336699, opacity: 0.4, tex: null });
  // The material with a picture decides, although the other one has a colour and an opacity of its
  // own.
  expect(lookOf([new Mesh(cube, [pictured, plain])], 'a')).toEqual({ color: 0xffffff, opacity: 1, tex: 'a' });
  expect(lookOf([], 'a')).toBeNull();
});

test('a doorway stays free for its door, however the house is turned', async () => {
  // Two walls 2 m wide with their middles at -1.5 and 1.5 leave a doorway of exactly 1 m, as wide
  // as the leaf.
  const side = (x: number) => new BoxGeometry(2, 2.4, 0.15).translate(x, 1.2, 0).toNonIndexed();
  const walls = mergeVertices(mergeGeometries([side(-1.5), side(1.5)]));
  const leafShape = new BoxGeometry(1, 2, 0.04).translate(0, 1, 0);
  // Eleven houses from -45 to 45 degrees in steps of 9. The small shift along x makes each lie
  // differently on the cells.
  const house = (n: number): ModelNode => ({
    name: `house ${n}`,
    at: [0.037 * n, 0, 8 * n],
    turn: about((n * Math.PI) / 20),
    parts: [
      { name: 'walls', shape: walls },
      { name: `DOOR_${n}`, shape: leafShape },
    ],
  });
  const { map } = await compiled(
    Array.from({ length: 11 }, (_, n) => house(n - 5)),
    {},
    { colRes: 0.3 },
  );
  const boxes = boxesOf(map);
  expect(map.doors).toHaveLength(11);
  for (const { x, z, w, a0 } of map.doors) {
    for (const angle of [0, 0.7, Math.PI / 2]) {
      for (const share of [0.22, 0.5, 0.94]) {
        // A point on the leaf at this share of its width, with the door shut, half open or open at
        // a right angle.
        const [px, pz] = [x + share * w * Math.cos(a0 + angle), z - share * w * Math.sin(a0 + angle)];
        // Height needn't be looked at, because nothing is built above these doorways.
        const touched = boxes.filter((b) => px > b[0] && px < b[3] && pz > b[2] && pz < b[5]);
        expect(touched, `${share} at ${z}, ${angle} rad open`).toEqual([]);
      }
    }
  }
});

test('what collides', async () => {
  // Cubes 2 m apart, so the middle of a box tells which object it came from: 0 is the first, 2 the
  // second.
  const row = (...names: string[]): ModelNode[] =>
    names.map((name, i) => ({ name, shape: cube, at: [2 * i, 0.5, 0] }));
  const plain = await compiled(row('rock', 'DECO_bush', 'rock.001', 'Colour'));
  // `Colour` at 6 only begins like a proxy. Were it taken for one, both rocks would lose their
  // boxes.
  expect(solidAt(plain.map)).toEqual([0, 4, 6]);
  const proxies = await compiled(row('rock', 'COL_rock', 'tree'), { tree: { collide: true } });
  // A proxy and a listed object are the author's own collisions, so the rock at 0 no longer
  // collides by itself.
  expect(solidAt(proxies.map)).toEqual([2, 4]);
  expect(proxies.map.hide).toEqual(['COL_rock']);
  const listed = await compiled(row('rock', 'tree', 'fog'), {
    rock: { collide: false },
    fog: { role: 'smoke' },
  });
  expect(solidAt(listed.map)).toEqual([2]);
  const round = [{ name: 'pillar', shape: new CylinderGeometry(1, 1, 1) }];
  const coarse = await compiled(round, {}, { colRes: 1 });
  // The object's own `colRes` goes before that of the whole map.
  const fine = await compiled(round, { pillar: { colRes: 0.05 } }, { colRes: 1 });
  expect(coarse.map.boxes.length).toBeLessThan(fine.map.boxes.length / 4);
});

test('what an object holds goes with it, unless it has a role of its own', async () => {
  const { nodes, map } = await compiled([
    {
      name: '',
      parts: [
        { name: 'post', shape: cube },
        { name: 'DOOR_a', shape: leaf, parts: [{ name: 'knob', shape: cube, size: [0.1, 0.1, 0.1] }] },
      ],
    },
    { name: 'toString', shape: cube },
  ]);
  // The knob adds its 12 triangles to the door's, while the post beside it stays a unit of its
  // own. `toString` is a name that every plain object inherits, so a careless lookup in the
  // settings would find something there.
  expect(nodes.map(({ role, tris }) => [role, tris])).toEqual([
    ['visual', 12],
    ['door', 24],
    ['visual', 12],
  ]);
  expect(map.hide).toEqual(['DOOR_a']);
});

test('a wall of two materials made from a copy of a door stays a wall', async () => {
  const model = new Document();
  const buffer = model.createBuffer();
  const corners = Float32Array.from(new BoxGeometry(4, 2, 0.2).toNonIndexed().getAttribute('position').array);
  const mesh = model.createMesh('DOOR_front');
  // 54 numbers are 18 corners, or six of the box's twelve triangles, for each material.
  for (const half of [corners.slice(0, 54), corners.slice(54)]) {
    const place = model.createAccessor().setType('VEC3').setArray(half).setBuffer(buffer);
    mesh.addPrimitive(
      model.createPrimitive().setAttribute('POSITION', place).setMaterial(model.createMaterial()),
    );
  }
  // The loader makes a group of a mesh with two materials and names its parts after the mesh,
  // `DOOR_front`. The role has to come from the node, `wall`.
  model.createScene().addChild(model.createNode('wall').setMesh(mesh));
  const { map, nodes } = compile(await load(await new NodeIO().writeBinary(model)));
  expect(nodes).toEqual([{ name: 'wall', role: 'visual', tris: 12 }]);
  expect(boxesOf(map)).toEqual([[-2, -1, -0.1, 2, 1, 0.1]]);
});

test('a mirrored half of an object is as solid as the other', async () => {
  const wedge = new BoxGeometry(2, 1, 2);
  const { position } = wedge.attributes;
  // Lowers the top on the side of positive x from 0.5 to 0, so the roof slopes from 3 at the ridge
  // to 2.5 at the eaves.
  for (let i = 0; i < position.count; i++)
    if (position.getX(i) > 0) position.setY(i, Math.min(0, position.getY(i)));
  // A size of -1 mirrors the shape, which also reverses the order of each triangle's corners. Code
  // that relies on which way a face looks would get this half wrong.
  const half = (size: 1 | -1): ModelNode => ({
    name: `half${size}`,
    shape: wedge,
    at: [size, 2.5, 0],
    size: [size, 1, 1],
  });
  const { map } = await compiled([{ name: 'roof', parts: [half(1), half(-1)] }]);
  const top = (x: number) =>
    Math.max(
      ...boxesOf(map)
        .filter((b) => x > b[0] && x < b[3])
        .map((b) => b[4]),
    );
  const under = (x: number) =>
    Math.min(
      ...boxesOf(map)
        .filter((b) => x > b[0] && x < b[3])
        .map((b) => b[1]),
    );
  for (const x of [0.32, 0.93, 1.52]) {
    // The tops may differ by about a step of height, as the slope is cut into cells. The flat
    // underside must be exact.
    expect(Math.abs(top(x) - top(-x))).toBeLessThan(0.11);
    expect([under(x), under(-x)]).toEqual([2, 2]);
  }
});

test('bodies and doors stand upright, however their objects lie', async () => {
  const toppled = new Quaternion().setFromAxisAngle(new Vector3(1, 0, 0), Math.PI / 2).toArray();
  const { map } = await compiled([{ name: 'MOVE_trunk', shape: new BoxGeometry(1, 2, 0.5), turn: toppled }]);
  const { L, H, W, mass } = map.movables[0];
  // Height is measured upwards in the world: the 2 m that were the trunk's height now lie along z,
  // and its depth of 0.5 stands up.
  expect([L, H, W, mass].map((v) => +v.toFixed(3))).toEqual([1, 0.5, 2, 150]);
});

test('places, their fronts, and the size of the field', async () => {
  const west = about(Math.PI / 2);
  const { map } = await compiled([
    { name: 'spawn', at: [5, 0, 5] },
    { name: 'Spawn.001', at: [1, -3, 2], turn: west },
    { name: 'npc', at: [0, 2, 0], turn: west },
    { name: 'CAR_Bus_red', at: [3, 0, 0], turn: west },
    { name: 'CAR_taxi', at: [9, 0, 0] },
    { name: 'DECO far', shape: cube, at: [40.2, 0, 0] },
  ]);
  // The second of the two spawns counts, and its height of -3 is raised to the ground.
  expect(map.spawn).toMatchObject({ x: 1, y: 0, z: 2 });
  expect(map.spawn.yaw).toBeCloseTo(Math.PI / 2);
  expect(map.npcs[0]).toMatchObject({ y: 2, mode: 'walk' });
  // Headings are half a turn away from the spawn's yaw: the same quarter turn gives a yaw of π/2
  // here but a sine of -1 there.
  for (const { heading } of [map.npcs[0], map.cars[0]]) expect(Math.sin(heading)).toBeCloseTo(-1);
  // A kind that isn't known becomes a sedan.
  expect(map.cars.map(({ kind }) => kind)).toEqual(['bus', 'sedan']);
  // The decoration reaches 40.7 and still counts towards the size, although it stops nobody.
  expect(map.half).toBe(45);
  const empty = await load(await writeModel([{ name: 'rock', shape: cube }], 1));
  empty.scene.clear();
  expect(compile(empty).map.half).toBe(20);
  expect(compile(empty, {}, { half: 33, sky: 5 }).map).toMatchObject({
    half: 33,
    sky: 5,
  });
});

test('a model that is moved, turned and scaled as a whole takes everything along', async () => {
  const model = await load(
    await writeModel(
      [
        { name: 'CAR_a', at: [1, 0, 0] },
        { name: 'rock', shape: cube, at: [3, 1, 0] },
      ],
      1,
    ),
  );
  // The scale comes as text and z as null, and both must be taken. The car at 1 goes to 2 by the
  // scale, to z = -2 by the quarter turn and to x = 5 by the shift.
  applyGlbT(model.scene, { x: 5, y: -0.5, rot: 90, scale: '2', z: null });
  const { map } = compile(model);
  expect([map.cars[0].x, map.cars[0].z, Math.sin(map.cars[0].heading)].map((v) => +v.toFixed(3))).toEqual([
    5, -2, -1,
  ]);
  // The cube's middle goes from (3, 1, 0) to (5, 1.5, -6), and its sides become 2 m long.
  expect(boxesOf(map)).toEqual([[4, 0.5, -7, 6, 2.5, -5]]);
});

test('what an author should know is told', async () => {
  const water = new BoxGeometry(3, 1, 3);
  // The surfaces lie at -0.6 + 0.5 = -0.1 and -0.4 + 0.5 = 0.1. The first sets the level, so both
  // complaints are about `WATER_b`. A window turned by 90 degrees is still aligned to an axis and
  // gives none.
  const { report, map } = await compiled(
    [
      { name: 'WATER_a', shape: water, at: [0, -0.6, 0] },
      { name: 'WATER_b', shape: water, at: [9, -0.4, 0] },
      { name: 'DOOR_a', shape: leaf },
      { name: 'DGLASS_a', shape: glass },
      { name: 'WINDOW_a', shape: glass, turn: about(Math.PI / 6) },
      { name: 'WINDOW_b', shape: glass, turn: about(Math.PI / 2) },
    ],
    { DOOR_a: { kind: 'wood' } },
  );
  expect(report).toEqual([
    'water WATER_b: all water shares one level (-0.10 m)',
    'water WATER_b: surface above the ground plane (y > 0) is not supported',
    'door DOOR_a: glass only shows on kind glass / class',
    'window WINDOW_a: not axis-aligned, snapped (use GLASS_ for angled glass)',
  ]);
  expect(map.water.level).toBeCloseTo(-0.1);
  expect(map.boxes.length / BOX_NUMBERS).toBe(2); // one for each window
});

test('a room drawn from inside is hollow, and so is a sky', async () => {
  // Swapping two corners of each triangle makes its face look the other way. The shape itself is
  // changed, so it must not be one that other tests share.
  const inwards = (shape: BufferGeometry) => {
    const { index } = shape;
    for (let i = 0; index && i < index.count; i += 3) {
      const second = index.getX(i + 1);
      index.setX(i + 1, index.getX(i + 2)).setX(i + 2, second);
    }
    return shape;
  };
  const room = inwards(new BoxGeometry(6, 3, 5).translate(0, 1.5, 0));
  const twoSided = { name: 'paint', roughness: 1, metalness: 0, twoSided: true };
  const crate = new BoxGeometry(0.5, 0.5, 0.5).translate(1, 0.25, 0);
  const { map } = await compiled([
    { name: 'room', shape: room, look: twoSided },
    { name: 'next room', shape: room, look: twoSided, at: [8, 0, 0] },
    { name: 'plain box', shape: new BoxGeometry(6, 3, 5).translate(0, 1.5, 8), look: twoSided },
    { name: 'crate', shape: inwards(crate), look: twoSided },
    { name: 'sky', shape: inwards(new SphereGeometry(40, 24, 16)) },
    { name: 'SPAWN', at: [0, 0, 0] },
    { name: 'NPC_a', at: [0, 0, 8] },
  ]);
  const boxes = boxesOf(map);
  const isSolid = (x: number, y: number, z: number) =>
    boxes.some((b) => x > b[0] && x < b[3] && y > b[1] && y < b[4] && z > b[2] && z < b[5]);
  for (const [x, z] of [
    [0, 0],
    [8, 0],
    [0, 8],
  ]) {
    // Inside, the air begins right at the faces, and floor and ceiling lie just behind them.
    expect([0.05, 1.5, 2.9].map((y) => isSolid(x, y, z))).toEqual([false, false, false]);
    expect([-0.05, 3.05].map((y) => isSolid(x, y, z))).toEqual([true, true]);
    // The faces are 3 m from the middle, and the shell is put on their far side: 3.08 is in the
    // wall, 2.92 still in the room.
    const sides = [-3.08, -2.92, 2.92, 3.08].map((d) => isSolid(x + d, 1, z));
    expect(sides).toEqual([true, false, false, true]);
  }
  // A crate may be drawn inside out as well, but nobody is in it, and it stays solid.
  expect(isSolid(1, 0.2, 0)).toBe(true);
  // The sky has a radius of 40: halfway out is free, and just beyond its top is the shell.
  expect([isSolid(20, 10, 0), isSolid(0, 40.1, 0)]).toEqual([false, true]);
});
