// doors.ts: every kind and style of door and pane in a wall, whole or after something hit them.
// --arg of=wood,steel,...   only these  (wood ply class glass steel cockpit pane car window)
// --arg from=front|left|right|back, near=M   where the eye is; up=M looks at that height
// --arg hit=bullet|bat|axe|blast|fire|dragon  what strikes each of them at the first step; open=DEG opens the doors
// --arg times=N             how often, 0.2 s apart
// --arg night               they were built by day

import { Group, Matrix4, Vector3 } from 'three';
import { Doors } from '../../../game/src/doors/doors';
import type { Panel } from '../../../game/src/doors/records';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import { Shards } from '../../../game/src/fx/splinters';
import type { Game } from '../../../game/src/game';
import { turnNight } from '../../../game/src/main/lab-night';
import { rangeHub } from '../../../game/src/weapons/trial';
import { type DoorSpec, emptyCourse } from '../../../game/src/world/course';
import { Kit } from '../../../game/src/world/kit';
import { doorCasing } from '../../../game/src/world/props/door-casing';
import { World } from '../../../game/src/world/world';
import { choose, entry } from '../choose';
import { showWorld } from '../show-world';
import type { Scenery, Show } from '../stage';

const W = 0.92; // m, a leaf
const H = 2.06;
const GAP = 0.008; // m between leaf and frame
const APART = 1.3; // m from one to the next
const WALL = 0.2; // m thick
const TOP = 2.7; // m
const STEP = 1 / 120; // s
const Z = -2.5; // m: what shines reflects the world as it is seen from its middle

const KINDS: Record<string, Pick<DoorSpec, 'kind' | 'style' | 'color'> | 'car' | 'window'> = {
  wood: { kind: 'wood' },
  ply: { kind: 'wood', style: 'ply' },
  class: { kind: 'class' },
  glass: { kind: 'glass' },
  steel: { kind: 'steel' },
  cockpit: { kind: 'steel', style: 'cockpit' },
  pane: { kind: 'pane' },
  car: 'car',
  window: 'window',
};

/** The eye is so far from the wall's middle along x and z, for each m of `near`. */
const VIEWS: Record<string, [x: number, z: number]> = {
  front: [0, 1],
  left: [-0.7, 0.7],
  right: [0.7, 0.7],
  back: [0, -1],
};

const AHEAD = new Vector3(0, 0, -1);

/** What strikes a panel at a point p of the world, coming along -z. */
type Blow = (doors: Doors, e: Panel, p: Vector3) => void;

const BLOWS: Record<string, Blow> = {
  none() {},
  bullet: (doors, e, p) => strike(doors, e, p, (hit) => doors.shot(hit, p, AHEAD, 375, 0.008)),
  bat: (doors, e, p) => strike(doors, e, p, (hit) => doors.bash(hit, p, AHEAD, 1100)),
  axe: (doors, e, p) => strike(doors, e, p, (hit) => doors.chop(hit, p, AHEAD, 1100, 0.2)),
  blast: (doors, _, p) => doors.blast(new Vector3(p.x, p.y, Z + 1.2), (d) => 90 / (d * d)),
  fire: ({ game }, _, p) => {
    for (let n = 0; n < 25; n++) game.fire.fuelDrop(p.x, p.y - 0.4, p.z + 0.3, 0, 0, -15, 1);
  },
  dragon(doors, e, p) {
    for (let n = 0; n < 14; n++) {
      const at = new Vector3(p.x + 0.07 * Math.sin(5 * n), p.y + 0.07 * Math.cos(3 * n), p.z);
      strike(doors, e, at, (hit) => doors.dragon(hit, at, AHEAD, 320));
    }
  },
};

export const show: Show = ({ renderer, scene, camera, args }) => {
  const names = (args.get('of') ?? Object.keys(KINDS).join()).split(',');
  const blow = choose(args, 'hit', BLOWS, 'none');
  const times = Number(args.get('times') ?? 1);
  const near = Number(args.get('near') ?? Math.max(2.4, 0.85 * APART * names.length));
  const [ex, ez] = choose(args, 'from', VIEWS, 'front');
  const middle = new Vector3(0, Number(args.get('up') ?? 1.1), Z);
  const xs = names.map((_, i) => (i - (names.length - 1) / 2) * APART);

  const world = new World(renderer, null, {
    id: 'trial',
    build(w) {
      build(w, names, xs);
      return emptyCourse();
    },
  });
  const game = rangeHub(world);
  game.blood = new BloodFX(world, renderer);
  game.shards = new Shards(game);
  const doors = new Doors(game, world.doorSpecs, world.windowSpecs);
  game.doors = doors;
  if (names.includes('car')) addCar(doors, world, xs[names.indexOf('car')]);
  if (!args.has('nocap')) game.blood.surf.envRT?.capture();
  if (args.has('night')) turnNight(world);
  game.blood.surf.envRT?.followLight();
  showWorld(scene, world);
  for (const e of doors.list) {
    if (e.window || !e.door.hinge || !args.has('open')) continue;
    e.latched = false;
    e.th = (Number(args.get('open')) * Math.PI) / 180;
    doors._pose(e);
  }
  camera.position.set(ex * near, 0.3 + middle.y, Z + ez * near);
  camera.lookAt(middle);
  world.followShadow(middle);

  let t = 0;
  let done = 0;
  return {
    step(dt) {
      t += dt;
      for (; done < times && t > 0.2 * done; done++) {
        for (const x of xs)
          hitAt(doors, blow, x + 0.17 * Math.sin(2.4 * done), 1.25 + 0.2 * Math.cos(2.4 * done));
      }
      live(game, doors, dt);
    },
    caption: () => `${doors.list.length} pieces, ${renderer.info.render.calls} draws`,
  } satisfies Scenery;
};

/** A wall with openings of one size, trimmed where doors hang in them. */
function build(w: World, names: readonly string[], xs: readonly number[]): void {
  const trim = new Kit();
  const pillar = APART - W - 2 * GAP;
  names.forEach((name, i) => {
    const x = xs[i];
    const kind = entry(KINDS, name, 'of');
    for (const side of i === 0 ? [-1, 1] : [1]) {
      w._box(x + (side * APART) / 2, TOP / 2, Z, pillar, TOP, WALL, 0xc9c6bf);
    }
    w._box(x, (H + GAP + TOP) / 2, Z, APART - pillar, TOP - H - GAP, WALL, 0xc9c6bf);
    const hinge = { x: x - W / 2, z: Z, w: W, h: H };
    if (kind === 'window') w.windowSpecs.push({ cx: x, cy: H / 2, cz: Z, sx: W, sy: H, sz: 0.02 });
    else if (kind !== 'car') {
      w.doorSpecs.push({ ...kind, ...hinge, locked: false });
      doorCasing(trim, x - W / 2 - GAP, x + W / 2 + GAP, Z, H + GAP, WALL);
    }
  });
  w.scene.add(trim.mesh());
}

/** A side window, on nothing but itself. */
function addCar(doors: Doors, world: World, x: number): void {
  const body = new Group();
  body.position.set(x - W / 2, 0.9, Z);
  world.scene.add(body);
  body.updateMatrixWorld();
  const poly = [
    [0, 0],
    [W, 0],
    [W - 0.05, 0.5],
    [0.3, 0.55],
    [0.04, 0.2],
  ] as const;
  const car = { mat: body.matrixWorld, body, mover: null };
  doors.addAttached(car, [{ local: new Matrix4(), w: W, h: 0.55, poly }]);
}

function hitAt(doors: Doors, blow: Blow, x: number, y: number): void {
  const from = new Vector3(x, y, Z + 1);
  const hit = doors.raycast(from, AHEAD, 2);
  if (hit) blow(doors, hit.door, from.addScaledVector(AHEAD, hit.t));
}

function strike(
  doors: Doors,
  e: Panel,
  p: Vector3,
  act: (hit: NonNullable<ReturnType<Doors['raycast']>>) => void,
): void {
  const hit = doors.raycast(new Vector3(p.x, p.y, Z + 1), AHEAD, 2, [e], true);
  if (hit) act(hit);
}

function live(game: Game, doors: Doors, dt: number): void {
  for (let t = 0; t < dt - STEP / 2; t += STEP) doors.step(STEP);
  game.simTime += dt;
  game.shards.update(dt);
  game.fire.update(dt, []);
  game.blood.update(dt, []);
  doors.flushCracks(4);
  doors.draw(1);
}
