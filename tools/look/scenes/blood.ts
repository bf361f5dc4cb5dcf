// blood.ts: what can be painted, on the world and on things that move.
// --arg show=brushes: every brush on a corner where four tiles meet
//            edges: marks end where their box ends
//            crate: turns and moves through a spray, and keeps its stains
//            mop: strokes through pools that are still spreading
//            puddles: what bodies lose besides blood
//            model: scenery that differs a little from its unseen collision boxes
//            street, motorway: blood on asphalt and pavement

import {
  Box3,
  BoxGeometry,
  CylinderGeometry,
  DataUtils,
  Group,
  Mesh,
  MeshLambertMaterial,
  MeshStandardMaterial,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { FL } from '../../../game/src/body/health/fluids';
import { S } from '../../../game/src/core/settings';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import { Excreta } from '../../../game/src/fx/excreta/excreta';
import { NSLOT, slotRect } from '../../../game/src/fx/paint/atlas';
import type { BloodSurface } from '../../../game/src/fx/paint/blood-surface';
import { BR, STAMP, TILE, TREAD } from '../../../game/src/fx/paint/brushes';
import { emptyCourse, type Point } from '../../../game/src/world/course';
import { type GroundFx, World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Scenery, Show } from '../stage';

/**
 * Paints blood and other fluids on scenery made for one chosen act, and lets them spread, be wiped
 * or ride along on a moving crate. The act's boxes, street and model are used while the world is
 * built; its begin then lays the first marks, and its each runs in every step before the blood and
 * the excreta are updated. Marks go through put, which takes their brush and size from MARKS.
 * window.bloodScene offers the same painting to code outside, together with reading a floor tile
 * back.
 */
declare global {
  interface Window {
    bloodScene?: {
      surf: BloodSurface;
      /** One of the brushes at a point of the floor. */
      put(name: string, x: number, z: number): void;
      /** The tile there: four values a texel, row by row. */
      texels(x: number, z: number): Float32Array;
      /**
       * Changes the shared setting, not just this scene's layers.
       */
      showBlood(shown: boolean): void;
    };
  }
}

interface Layers {
  fx: BloodFX;
  excreta: Excreta;
}

/**
 * begin runs once, before the first update. In each, t already includes the current dt, so it
 * starts above 0.
 */
interface Act {
  camera: readonly [from: [number, number, number], towards: [number, number, number]];
  boxes?: readonly (readonly [number, number, number, number, number, number])[]; // centre, size
  street?: GroundFx;
  model?: () => Group; // drawn instead of the boxes
  begin?(layers: Layers): void;
  each?(layers: Layers, dt: number, t: number): void;
}

// ---- the brushes

interface Mark {
  type: number;
  /**
   * A smear of [0.2, 0.05] is thus 0.4 m long and 0.1 m wide.
   */
  size: readonly [along: number, across: number]; // half, m
  amount: number;
  more?: readonly number[]; // p0 ..
}

/**
 * The order of the keys is the layout: 'brushes' and 'edges' place marks by index, five to a row,
 * so an entry inserted in the middle shifts those after it.
 */
const MARKS: Record<string, Mark> = {
  drop: { type: BR.DROP, size: [0.06, 0.045], amount: 1, more: [0.5, 1.6, 0.35, 1] },
  mist: { type: BR.MIST, size: [0.15, 0.12], amount: 0.9 },
  smear: { type: BR.SMEAR, size: [0.2, 0.05], amount: 0.5, more: [0, 0.2, 0.7, 0] },
  hand: { type: BR.STAMP, size: [0.11, 0.11], amount: 0.4, more: [0, STAMP.HAND] },
  shoe: { type: BR.STAMP, size: [0.15, 0.15], amount: 0.4, more: [0, STAMP.SHOE] },
  pool: { type: BR.POOL, size: [0.17, 0.17], amount: 2 },
  run: { type: BR.RUN, size: [0.18, 0.012], amount: 1 },
  soot: { type: BR.SOOT, size: [0.18, 0.18], amount: 0.9, more: [1] },
  hole: { type: BR.HOLE, size: [0.03, 0.03], amount: 1 },
  powder: { type: BR.POWDER, size: [0.16, 0.16], amount: 1 },
  tread: { type: BR.SMEAR, size: [0.2, 0.08], amount: 0.4, more: [0, 0.9, TREAD, 0] },
};

const UP = new Vector3(0, 1, 0);
const FRONT = new Vector3(0, 0, 1);

/**
 * The default direction runs mostly along x, which lies in the plane of both a floor and a front
 * face, so one default serves UP and FRONT.
 */
function put({ surf }: BloodFX, name: string, p: Point, n = UP, d: Point = { x: 1, y: 0.2, z: 0.2 }): void {
  const { type, size, amount, more = [] } = MARKS[name];
  const [p0, p1, p2, p3] = more;
  surf.paint(p.x, p.y, p.z, n.x, n.y, n.z, type, ...size, d.x, d.y, d.z, amount, 0.37, p0, p1, p2, p3);
}

// ---- what happens

const CRATE = 0.4; // m, half its side
const ROUND = 6; // s in which it turns about itself
const POOLS = [-0.6, 0, 0.6]; // m, x

const onStreet = ({ fx }: Layers) => {
  for (const [i, name] of ['pool', 'drop', 'smear', 'shoe'].entries()) {
    // Each brush is put down twice: at x = 2.2 on the road, and at 3.15 on the pavement, whose top
    // is 0.15 m up.
    for (const x of [2.2, 3.15]) put(fx, name, { x, y: x > 2.7 ? 0.15 : 0, z: 0.45 * i - 0.7 });
  }
};
const street: GroundFx = { road: 2.7, walk0: 2.7, walk1: 6, walkY: 0.15 };
/**
 * Must agree with street: 3.3 m wide round 4.35 reaches from 2.7 to 6, as walk0 and walk1 say, and
 * 0.15 m of height round 0.075 puts the top at walkY.
 */
const pavement = [4.35, 0.075, 0, 3.3, 0.15, 40] as const;

const ACTS: Record<string, Act> = {
  brushes: {
    camera: [
      [0.25, 2.1, 1.2],
      [0.25, 0, 0.25],
    ],
    begin({ fx }) {
      Object.keys(MARKS).forEach((name, i) => {
        // Index 6, 'run', lands in the second column and second row: x = -0.25, z = 0.5.
        put(fx, name, { x: 0.5 * ((i % 5) - 1.5), y: 0, z: 0.5 * Math.floor(i / 5) });
      });
    },
  },
  edges: {
    boxes: [[0, 0.35, 0, 1.3, 0.7, 0.9]],
    camera: [
      [0.7, 1.5, 1.9],
      [0, 0.45, 0],
    ],
    begin({ fx }) {
      Object.keys(MARKS).forEach((name, i) => {
        const x = 0.26 * ((i % 5) - 2);
        // The box ends at y = 0.7 and z = 0.45. The first five marks lie on top, 0.02 m from the
        // front edge; the next five are on the front, 0.02 m below the top, so they reach past the
        // edge. The last one sits lower, at 0.3.
        if (i < 5) put(fx, name, { x, y: 0.7, z: 0.43 });
        else put(fx, name, { x, y: i < 10 ? 0.68 : 0.3, z: 0.45 }, FRONT);
      });
    },
  },
  crate: {
    camera: [
      [0.6, 1.7, 3.2],
      [0, 0.6, 0],
    ],
    begin: ({ fx }) => addCrate(fx),
    each({ fx }, dt, t) {
      // Moved before the spray and before fx.update, so both work with the crate's place in this
      // step.
      moveCrate(fx, dt, t);
      const from = new Vector3(0, 0.9, 1.8);
      // In 2.5 s the crate makes 2.5 / 6 of a turn, about 150 degrees, so more than one side comes
      // round to the spray.
      if (t < 2.5) fx.spray(from, new Vector3(0, 0, -1), 6, 5, 9, 0.25, 0.0008, 0.003, 0.05);
    },
  },
  mop: {
    camera: [
      [0.1, 1.1, 0.9],
      [0.1, 0, 0.05],
    ],
    begin({ fx }) {
      // Forty feeds of 4 at the same point, 160 for each pool, all before the first update.
      for (const x of POOLS) for (let n = 0; n < 40; n++) fx._feedPool(x, 0, 0, 4);
    },
    each({ fx }, dt, t) {
      const stroke = t - 1.5; // the first pool is left alone
      if (stroke < 0 || stroke > 4) return;
      // x swings between -0.3 and 0.9, over the pools at 0 and 0.6 but short of the centre of the
      // one at -0.6.
      const [x, z] = [0.3 + 0.6 * Math.cos(5 * stroke), 0.12 * Math.sin(1.3 * stroke)];
      // 10 * dt adds up to 10 in a second whatever the length of a step.
      fx.wipe(x, 0, z, 0, 1, 0, 0.16, 10 * dt, 1, 0, 0, 0.5);
    },
  },
  puddles: {
    camera: [
      [0.1, 1.5, 1.1],
      [0.1, 0, 0],
    ],
    begin({ fx, excreta }) {
      // A pool of blood beside the others, to compare them with.
      put(fx, 'pool', { x: 0.92, y: 0, z: 0.1 });
      for (const [type, ml] of [
        [FL.URINE, 90],
        [FL.FECES, 150],
        [FL.VOMIT, 180],
        [FL.BVOMIT, 180],
      ])
        excreta.add(0.5 * type - 0.75, 0, 0, type, ml);
    },
  },
  model: {
    boxes: [
      [-0.6, 0.35, 0, 0.9, 0.7, 0.9],
      [0.6, 0.35, 0, 0.9, 0.7, 0.9],
    ],
    model: twoDrums,
    camera: [
      [0.5, 1.7, 2.3],
      [0, 0.4, 0],
    ],
    begin({ fx }) {
      // These heights and depths are those of the boxes, top 0.7 and front 0.45, not of the drums
      // that are seen.
      for (const x of [-0.6, 0.6]) {
        put(fx, 'drop', { x: x - 0.1, y: 0.7, z: 0.1 });
        put(fx, 'pool', { x, y: 0.4, z: 0.45 }, FRONT);
        put(fx, 'shoe', { x, y: 0, z: 0.8 });
      }
    },
  },
  street: {
    street,
    boxes: [pavement],
    camera: [
      [2.4, 1.7, 1.5],
      [2.75, 0, 0],
    ],
    begin: onStreet,
  },
  motorway: {
    street: { ...street, lanes: [0.4, 1.1, 2.6] },
    boxes: [pavement],
    camera: [
      [1.6, 1.7, 2.6],
      [2, 0, 0],
    ],
    begin: onStreet,
  },
};

/** Of materials with and without roughness. */
function twoDrums(): Group {
  // The eighth of a half turn brings a flat side to the front, 0.46 * cos(22.5°), about 0.425 m
  // from the axis, where the box has 0.45. The top is at 0.73 against 0.7. These small gaps are
  // what the act is about.
  const shape = new CylinderGeometry(0.46, 0.46, 0.73, 8, 1).rotateY(Math.PI / 8);
  const looks = [new MeshStandardMaterial({ color: 0x8aa0a8 }), new MeshLambertMaterial({ color: 0xa8a08a })];
  const drums = looks.map((look, i) => {
    // translate changes the geometry itself, so each drum needs its own clone; with a shared one
    // the second shift would add to the first and put both at x = 0.
    const drum = new Mesh(shape.clone().translate(1.2 * i - 0.6, 0.365, 0), look);
    drum.castShadow = drum.receiveShadow = true;
    return drum;
  });
  return new Group().add(...drums);
}

function addCrate({ world, surf }: BloodFX): void {
  const side = 2 * CRATE;
  const mesh = new Mesh(
    new BoxGeometry(side, side, side),
    new MeshStandardMaterial({ color: 0xb98d5a, roughness: 0.8 }),
  );
  mesh.castShadow = mesh.receiveShadow = true;
  world.scene.add(mesh);
  const mover = world.movers.add({ half: [CRATE, CRATE, CRATE] }, { mesh });
  // The bounds are taken while the crate is still unturned at the origin, -0.4 to 0.4 on each
  // axis. Measured after a turn, they would be larger than the crate.
  mover.blood = surf.addBody(mesh, new Box3().setFromObject(mesh));
}

function moveCrate({ world }: BloodFX, dt: number, t: number): void {
  const [mover] = world.movers.list;
  const mesh = mover.blood?.mesh;
  if (!mesh) return;
  // Read before the mesh is moved: the velocity below is the difference divided by dt, which must
  // not be 0.
  const before = mesh.position.x;
  const turn = (2 * Math.PI * t) / ROUND;
  mesh.position.set(0.7 * Math.sin(0.9 * t), 0.85, 0);
  mesh.rotation.set(0.25 * Math.sin(turn), turn, 0.2);
  mover.pos.copy(mesh.position);
  // Setting mesh.rotation has already updated the quaternion, so this copies the new turn.
  mover.quat.copy(mesh.quaternion);
  mover.vel.set((mesh.position.x - before) / dt, 0, 0);
  mover.angVel.set(0, (2 * Math.PI) / ROUND, 0);
  world.movers.sync();
}

/**
 * Finds the floor tile under the point in the page table, then reads that tile's slot out of the
 * atlas. The point must lie on the first face, or the index leads to another entry or to none.
 */
function texels(renderer: WebGLRenderer, surf: BloodSurface, x: number, z: number): Float32Array {
  const [floor] = surf.faces;
  const row = floor.py + Math.floor((z - floor.v0) / TILE);
  const s = surf.pt[row * surf.PT_W + floor.px + Math.floor((x - floor.u0) / TILE)];
  const [left, top, side, border] = slotRect(s, []);
  // The border on both sides is left out, so only the tile's own texels are returned.
  const inside = side - 2 * border;
  const halves = new Uint16Array(4 * inside * inside);
  // Slot numbers from NSLOT upwards belong to the second target.
  const atlas = s < NSLOT ? surf.rt : surf.rtC;
  renderer.readRenderTargetPixels(atlas, left + border, top + border, inside, inside, halves);
  return Float32Array.from(halves, DataUtils.fromHalfFloat);
}

export const show: Show = ({ renderer, scene, camera, args }): Scenery => {
  const act = choose(args, 'show', ACTS, 'brushes');
  const world = new World(renderer, null, {
    id: 'blood',
    build(W) {
      // With a model the boxes are still built, only hidden.
      for (const [x, y, z, ...size] of act.boxes ?? [])
        W._box(x, y, z, ...size, 0xb9b4aa, { hidden: Boolean(act.model) });
      W.groundFx = act.street;
      if (!act.model) return emptyCourse();
      W.visual = act.model();
      W.scene.add(W.visual);
      return emptyCourse();
    },
  });
  const fx = new BloodFX(world, renderer);
  const layers = { fx, excreta: new Excreta(world) };
  fx.excreta = layers.excreta;
  showWorld(scene, world);
  fx.surf.envRT?.capture();
  camera.position.set(...act.camera[0]);
  camera.lookAt(...act.camera[1]);
  world.followShadow(camera.position);

  window.bloodScene = {
    surf: fx.surf,
    put: (name, x, z) => put(fx, name, { x, y: 0, z }),
    texels: (x, z) => texels(renderer, fx.surf, x, z),
    showBlood: (shown) => {
      S.fx.blood = shown;
    },
  };

  act.begin?.(layers);
  // A step of no time, so that what begin laid down goes through an update before the first frame.
  fx.update(0, []);
  let t = 0;
  return {
    step(dt) {
      t += dt;
      act.each?.(layers, dt, t);
      fx.update(dt, []);
      layers.excreta.update(dt);
    },
    caption: () => `${t.toFixed(1)} s  tiles ${fx.surf.tilesText}  pools ${fx.pools.length}`,
  };
};
