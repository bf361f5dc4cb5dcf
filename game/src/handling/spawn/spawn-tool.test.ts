/*
 * Drives the spawn tool without a browser or a renderer, frame by frame, and checks where it
 * places somebody, what the ghost shows and how they then stand or sit. Each test starts from a
 * new game with the tool already open. `look` aims and runs a frame, `click` presses and lets go,
 * and results are read from the ghost's colours, `tool.place` and the list of creatures. A spawn
 * function must add to that list, or `click` finds nobody.
 */
import { Group, Mesh, MeshBasicMaterial, PerspectiveCamera, type Vector3 } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';
import { Animal } from '../../body/animal/animal';
import { trialLibrary } from '../../body/avatar/trial-library';
import type { Human } from '../../body/human/human';
import { addMind, live, mindHub } from '../../body/mind/trial';
import { parkedCar } from '../../body/mind/trial-car';
import { P } from '../../body/skeleton/particles';
import { Input } from '../../core/input';
import { Doors } from '../../doors/doors';
import type { Game } from '../../game';
import { SpawnTool } from './spawn-tool';

type Point = readonly [x: number, y: number, z: number];

const CHAIR = { x: 10.4, z: -2.2 }; // in the middle of the front row; it faces south
const BENCH = { x: -9.58, zs: [-8.2, -7.55, -6.9] }; // against the western wall
const WHITE = 'f2f2f2';
const RED = 'c8141e';

let game: Game;
let input: Input;
let tool: SpawnTool;
const camera = new PerspectiveCamera();

beforeEach(() => {
  game = mindHub();
  game.spawn = (x = 0, z = 0, heading, y) => addMind(game, { x, z, heading, y }).h;
  input = new Input({} as HTMLCanvasElement);
  tool = game.spawner = new SpawnTool(game);
  tool.activate();
});

function look(from: Point, at: Point): void {
  game.player.placeAt({ x: from[0], y: 0, z: from[2] });
  camera.position.set(...from);
  camera.lookAt(...at);
  // Nothing is rendered here, which would update the matrices, so it is done by hand before the
  // tool reads the aim.
  camera.updateMatrixWorld();
  frame();
}

function frame(): boolean {
  const open = tool.update(1 / 60, input, camera);
  input.endFrame();
  return open;
}

/** Returns who was placed, if anybody was. */
function click(): Human | undefined {
  // The count before the click is the index of a newcomer; if nobody came, nothing is there. The
  // frame after the release makes the next click a new press.
  const before = game.creatures.length;
  input.vmouse(0, true);
  frame();
  input.vmouse(0, false);
  frame();
  return game.creatures[before] as Human | undefined;
}

/** The colour of each ghost that is seen. */
function ghosts(): string[] {
  const { group } = tool.ghosts;
  const shapes = group.visible ? group.children.filter(({ visible }) => visible) : [];
  // A body is drawn by two meshes over the same geometry; the one that writes no colour is not
  // counted, so a ghost without hair gives one entry. Gear hangs in groups and is left out too.
  return shapes.flatMap(({ children }) =>
    children.flatMap((part) =>
      part instanceof Mesh && part.material instanceof MeshBasicMaterial && part.material.colorWrite
        ? [part.material.color.getHexString()]
        : [],
    ),
  );
}

// `feet` is the expected height under the feet, null where the ghost is red and a click does
// nothing. Over water it is the surface at -0.12 plus the 0.25 that `findPlace` adds: 0.13.
test.each<{ what: string; from?: Point; at: Point; feet: number | null }>([
  { what: 'on the floor', at: [1, 0, -5], feet: 0 },
  { what: 'on the table', at: [-1, 0.765, -4], feet: 0.765 },
  { what: 'not under the table', from: [-1, 0.5, -6], at: [-1, 0, -4], feet: null },
  { what: 'not on a wall', at: [-1, 3, 16], feet: null },
  { what: 'not in the sky', at: [0, 20, -5], feet: null },
  { what: 'over the water, also from afar', from: [-5, 1.6, 4], at: [-5, -0.12, 11.5], feet: 0.13 },
])('a click places somebody $what', ({ from = [-1, 1.6, -8], at, feet }) => {
  look(from, at);
  expect(ghosts()).toEqual([feet === null ? RED : WHITE]);
  const h = click();
  if (h) expect(looksAt(h, from)).toBe(true);
  // A heel's height less its height in the rest shape is that of the floor below, here to within
  // 0.05. Without anybody both sides are undefined.
  expect(h && h.rag.x[3 * P.HEEL_L + 1] - h.def.REST[3 * P.HEEL_L + 1]).toEqual(
    feet === null ? undefined : expect.closeTo(feet, 1),
  );
});

test('nobody is placed behind a shut door', () => {
  const door = { kind: 'wood', x: -1.5, z: -6, a0: 0, w: 1, h: 2 } as const;
  game.doors = new Doors(game, [door], []);
  // The ray falls 1.6 over 3 m of ground and is 0.53 high at z = -6, where the door of height 2
  // stands.
  look([-1, 1.6, -8], [-1, 0, -5]);
  expect(ghosts()).toEqual([RED]);
  expect(click()).toBeUndefined();
});

/** Whether their toes are nearer to it than their heels. */
function looksAt({ rag: { x: at } }: Human, [x, , z]: Point): boolean {
  const away = (i: number) => Math.hypot(at[3 * i] - x, at[3 * i + 2] - z);
  return away(P.TOE_L) < away(P.HEEL_L);
}

test('whoever is placed at a spot that is taken, at the foot of a wall, stands free, and nobody stumbles', () => {
  look([9, 1.6, 3], [9, 0, 5.8]); // a wall with room behind it
  // The aim stays the same for all eight, so from the second on the spot is taken.
  const people = Array.from({ length: 8 }, () => click()!);
  look([9, 1.6, 3], [9, 0, 3.05]); // before the player's own feet
  people.push(click()!);
  const crowd = [...people.map(({ pelvis: { x, z } }) => ({ x, z })), game.player.position];
  const gaps = crowd.flatMap((a, i) => crowd.slice(i + 1).map((b) => Math.hypot(a.x - b.x, a.z - b.z)));
  expect(Math.min(...gaps)).toBeGreaterThan(0.45);
  expect(Math.max(...gaps)).toBeLessThan(4);
  expect(Math.max(...people.map(({ pelvis }) => pelvis.z))).toBeLessThan(5.6);
  // In a second of play, bodies that were placed into one another would push each other out of
  // their stand.
  live(game, 1);
  expect(people.map(({ loco }) => loco.mode)).toEqual(people.map(() => 'stand'));
});

test('a free chair that is pointed at seats somebody; a taken one and one behind a wall do not', () => {
  const { x, z } = CHAIR;
  const at: Point = [x, 0.6, z];
  look([x, 1.6, z - 3], at);
  const sitter = click()!;
  live(game, 1);
  expect([sitter.state, sitter.loco.mode]).toEqual(['sitchair', 'sit']);
  expect(Math.hypot(sitter.pelvis.x - x, sitter.pelvis.z - z)).toBeLessThan(0.15);
  frame();
  expect(tool.place.seat).toBeNull();
  for (const seat of game.world.seats) seat.by = null; // their mind has forgotten it, but there they sit
  frame();
  // `seat.by` says nothing now, so the body that is on the seat has to rule it out.
  expect(tool.place.seat).toBeNull();
  expect(ghosts()).toHaveLength(1);

  look([x - 1.8, 1.6, z - 3], [x - 1.8, 0.6, z]);
  const { seat } = tool.place;
  expect(seat).not.toBeNull();
  seat!.by = addMind(game).h; // on the way to it
  frame();
  expect(tool.place.seat).toBeNull();
  // `seat.by` still names them, but that counts for nothing once they are no longer among the
  // creatures.
  game.creatures.pop(); // they will not come
  frame();
  expect(tool.place.seat).toBe(seat);
  // A seat may lie at most 0.5 m behind the surface that is hit, so the wall ends the search.
  look([x - 1.8, 1.6, 8], [x - 1.8, 0.75, z]); // from the other side of the wall north of the chairs
  expect(tool.place.seat).toBeNull();
});

test('of the seats in a row the nearest is offered, and whoever sits there looks into the room', () => {
  const [first, , last] = BENCH.zs;
  // All three seats lie along the ray. Looking from either end shows that distance decides, not
  // their order in the list.
  for (const [from, nearest] of [
    [first - 2, first],
    [last + 2, last],
  ]) {
    look([BENCH.x, 0.78, from], [BENCH.x, 0.78, nearest]);
    // A quarter turn from +Z is +X, away from the wall: the heading is the seat's, not towards the
    // player.
    expect(tool.place).toMatchObject({ heading: Math.PI / 2, p: { x: BENCH.x, z: nearest } });
  }
});

test("a car's free seat is offered before what lies behind it", () => {
  const addRider = vi.fn();
  const sl = { x: 0.2, y: 0.5, z: 0, by: null };
  const car = Object.assign(parkedCar(0, -5, 1), {
    // Answers only if the search reaches beyond 3 m. The floor aimed at is 4.31 m away, which
    // allows up to 4.81, and the seat at 3.17 is nearer.
    seatOnRay: (_o: Vector3, _d: Vector3, maxT: number) => (maxT > 3 ? sl : null),
    seatWorld: (_sl: object, out: object) =>
      Object.assign(out, { x: 0.2, y: 0.6, z: -5, fx: 0, fz: 1, floorY: 0.3, low: 1 }),
    addRider,
  });
  game.cars.push(car);
  look([0, 1.6, -8], [0, 0, -4]);
  // The feet go to `floorY`, not to the seat's 0.6, and the heading is the car's 1, not the seat's
  // own direction.
  expect(tool.place).toMatchObject({
    ride: { sl },
    low: true,
    heading: 1,
    p: { x: 0.2, y: 0.3, z: -5 },
  });
  const rider = click();
  expect(addRider).toHaveBeenCalledWith(rider, sl, expect.objectContaining({ floorY: 0.3 }));
});

test('E opens and closes it, but not for who aims or drives', () => {
  const open = () => {
    input.vkey('KeyE', true);
    frame();
    input.vkey('KeyE', false);
    return tool.active;
  };
  look([1, 1.6, -8], [1, 0, -5]);
  // It was opened before the test began, so the first press closes it.
  expect([open(), ghosts()]).toEqual([false, []]);
  expect([open(), ghosts()]).toEqual([true, [WHITE]]);
  game.player.ads = true;
  expect(open()).toBe(true);
  game.player.ads = false;
  game.player.vehicle = parkedCar(0, 0);
  // In a vehicle it is closed, and the second press does not open it again.
  expect([open(), open()]).toEqual([false, false]);
});

/** Helmet and vest on the ghost. */
const wornByGhost = (): number =>
  tool.ghosts.group.children
    .flatMap(({ children }) => children)
    .filter((o) => o instanceof Group && o.visible).length;

test('people are placed with the chosen avatar, which wears no gear, until it is gone', () => {
  const { lib, apply } = trialLibrary(game, 'knight', 'robot');
  game.vrmLib = lib;
  tool.gear.slot = 'head';
  tool.gear.step(1);
  look([1, 1.6, -8], [1, 0, -5]);
  expect(wornByGhost()).toBe(1);
  tool.activateVrm('knight');
  look([1, 1.6, -8], [1, 0, -5]);
  expect(wornByGhost()).toBe(0);
  input.wheel = -3;
  frame();
  // The wheel only changes the choice; an avatar is applied when somebody is placed.
  expect(apply.mock.calls).toEqual([]);
  const h = click();
  expect(apply.mock.calls).toEqual([[h, lib.list[1], false]]); // not one of those who are drawn by chance
  lib.list = [];
  frame();
  expect(tool.kind).toBe('human');
});

test('an animal has a temper instead of gear, each kind its own; chairs are none of its business', () => {
  game.spawnAnimal = (kind, x = 0, z = 0, heading = 0, y) => {
    const a = new Animal(game, game._id++, kind, x, z, heading, y);
    game.creatures.push(a);
    return a;
  };
  const press = () => {
    input.vmouse(2, true);
    frame();
    input.vmouse(2, false);
    frame();
  };
  tool.activate('animal_s');
  look([CHAIR.x, 1.6, CHAIR.z - 3], [CHAIR.x, 0.6, CHAIR.z]);
  expect(tool.place.seat).toBeNull();
  look([1, 1.6, -8], [1, 0, -5]);
  press();
  expect(tool.gear.slot).toBeNull();
  const placed = () => {
    click();
    return game.creatures.at(-1)?.brain;
  };
  const small = placed();
  input.wheel = 1;
  const large = placed();
  expect([small, large]).toEqual([
    expect.objectContaining({ fierce: true }),
    expect.objectContaining({ fierce: false }),
  ]);
  // Two creatures of two kinds: both clicks placed one, so `placed` did not read the same brain
  // twice.
  expect(game.creatures.map(({ def }) => def.kind)).toEqual(['animal_s', 'animal_l']);
});
