// viscera.ts: a loop of intestine that slides out of an opened belly, hangs from it and drips.

import { Mesh, Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import { either, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Creature } from '../creature/creature';
import { WOUND } from '../creature/wound-kind';
import type { Wound } from '../creature/wounds';
import { xformDir } from '../skeleton/transform';
import { surroundWithBody } from './body-outline';
import { gutMaterial } from './gut-material';
import { feed, RAD, type Rope, SEG, type Surroundings, stepRope } from './gut-rope';
import { bendTube, tubeGeometry } from './gut-tube';

const MOST_NODES = 36;
const WORLD_LOOPS = 8;
export const BODY_LOOPS = 4; // from which on it gets no more
const INSIDE = 0.01; // m below the skin
const SUBSTEPS = { near: 2, afar: 1 }; // a frame
const CALM = 0.0005; // m that a wound at rest may move in a frame
const STIFF = 0.1; // s between two moves of a loop that nobody sees
const SETTLED = 3; // s after which a loop that nobody moves stays as it lies

let loops = 0;

const boxes = new Int32Array(256); // near one loop

const root = new Vector3();
const back = new Vector3();
const at = new Vector3();
const way = new Float32Array(3);
const facing = new Vector3();

export class Viscera implements Rope {
  readonly n: number;
  readonly x: Float64Array;
  readonly px: Float64Array;
  readonly tether = uniform(0.16, 0.26);
  readonly mesh: Mesh;
  out = 1;
  outF = FRACTION;
  private dripT = 0.5; // s to the next drop
  private before = FRACTION; // s that the last substep took
  private rests = FRACTION; // s that neither wound nor length have changed
  private stiff = FRACTION; // s out of sight since it was last moved
  private readonly seed = uniform(0, 100);
  private readonly near: Surroundings;
  private readonly aside: Float32Array; // from the wound's middle to the gut's way back in, in the bone's frame
  readonly loose: boolean;

  /** At most `maxLen` m come out of wound w. */
  constructor(
    readonly c: Creature,
    readonly w: Wound,
    readonly maxLen: number,
  ) {
    this.n = Math.min(MOST_NODES, Math.max(6, Math.round(maxLen / SEG)));
    this.outF = 1;
    this.before = 0;
    this.loose = w.kind === WOUND.STUMP; // a cut through the trunk parts the gut, too
    this.aside = this.loose ? new Float32Array(3) : alongWound(c, w);
    this.near = { c, boxes, boxCount: 0, calm: false };
    this.findRoot();
    this.x = new Float64Array(3 * this.n);
    for (let i = 0; i < this.n; i++) root.toArray(this.x, 3 * i);
    this.px = this.x.slice();

    this.mesh = new Mesh(tubeGeometry(this.n), gutMaterial());
    this.mesh.matrixAutoUpdate = false; // its vertices are in the world
    this.mesh.castShadow = this.mesh.receiveShadow = true;
    this.mesh.layers.mask = c.mesh.layers.mask;
    bendTube(this.mesh.geometry, this, this.seed);
    c.world.scene.add(this.mesh);
    loops++;
  }

  /** Whether the world bears another loop. */
  static canSpawn(): boolean {
    return loops < WORLD_LOOPS;
  }

  update(dt: number): void {
    this.mesh.visible = S.fx.cavity && this.c.mesh.visible;
    if (dt <= 0) return;
    if (this.c.unseen || !S.fx.cavity) {
      this.hangStiff(dt);
      return;
    }
    this.findRoot();
    if (this.stiff > 0) this.carry();
    this.slideOut(dt);
    this.near.calm = root.distanceTo(at.fromArray(this.x)) < CALM;
    this.rests = this.near.calm && this.out === this.n ? this.rests + dt : 0;
    this.drip(dt);
    if (this.rests > SETTLED) return;
    const substeps = this.c.distant ? SUBSTEPS.afar : SUBSTEPS.near;
    const h = dt / substeps;
    this.lookAround();
    for (let step = 0; step < substeps; step++) {
      stepRope(this, root, back, this.near, h, this.before || h);
      this.before = h;
    }
    bendTube(this.mesh.geometry, this, this.seed);
  }

  /** Out of sight it only goes along with its wound. */
  private hangStiff(dt: number): void {
    this.stiff += dt;
    if (this.stiff < STIFF) return;
    this.findRoot();
    this.slideOut(this.stiff);
    this.drip(this.stiff);
    this.carry();
  }

  /** Somebody sees it after all, while time stands still. */
  catchUp(): void {
    this.findRoot();
    this.carry();
    bendTube(this.mesh.geometry, this, this.seed);
  }

  private carry(): void {
    const { x, px } = this;
    this.stiff = this.rests = 0;
    at.fromArray(x).sub(root);
    for (let o = 0; o < x.length; o += 3) {
      x[o] -= at.x;
      x[o + 1] -= at.y;
      x[o + 2] -= at.z;
      px[o] -= at.x;
      px[o + 1] -= at.y;
      px[o + 2] -= at.z;
    }
  }

  dispose(): void {
    this.mesh.removeFromParent();
    this.mesh.geometry.dispose();
    loops--;
  }

  private lookAround(): void {
    const { c, w, near, tether, x } = this;
    const reach = tether + 0.1;
    near.boxCount = c.world.boxesIn(
      root.x - reach,
      root.z - reach,
      root.x + reach,
      root.z + reach,
      near.boxes,
    );
    this.leaveOutFloors();
    const piece = c.rag.detached[c.def.BONE_PARTICLES[w.bone][0]]; // of the body, from which it hangs
    surroundWithBody(c, w, piece, x, reach);
  }

  /** Boxes on which it lies at most: it asks for the ground anyhow. */
  private leaveOutFloors(): void {
    const { near, x, out, c } = this;
    let low = x[1];
    for (let o = 4; o < 3 * out; o += 3) low = Math.min(low, x[o]);
    let count = 0;
    for (let i = 0; i < near.boxCount; i++) {
      if (c.world.boxes[6 * near.boxes[i] + 4] > low - RAD / 2) near.boxes[count++] = near.boxes[i];
    }
    near.boxCount = count;
  }

  /** Both ends lie some way apart along the wound. */
  private findRoot(): void {
    const { c, w, aside } = this;
    c.woundNormal(w, facing).normalize();
    c.woundWorld(w, root).addScaledVector(facing, -INSIDE);
    xformDir(c.rag.frames, 16 * w.bone, aside[0], aside[1], aside[2], way, 0);
    back.fromArray(way).add(root);
    root.multiplyScalar(2).sub(back);
  }

  /** Faster while the wound faces down, slowly once nothing presses from within. */
  private slideOut(dt: number): void {
    const down = 0.3 + 0.7 * Math.max(0, -facing.y);
    const rate = (2.2 + 6 * down) * (this.c.alive ? 1 : 0.35); // nodes a second
    this.outF = Math.min(this.n, this.outF + rate * dt);
    while (this.out < Math.floor(this.outF)) feed(this);
  }

  /** From its lowest point. */
  private drip(dt: number): void {
    this.dripT -= dt;
    if (this.dripT > 0 || this.out <= 3 || !S.fx.cavity) return;
    this.dripT = uniform(0.6, 1.8);
    const { x, c } = this;
    let low = 3;
    for (let o = 6; o < 3 * this.out; o += 3) if (x[o + 1] < x[low + 1]) low = o;
    if (x[low + 1] - c.world.groundAt(x[low], x[low + 2], x[low + 1]) <= 0.05) return;
    c.game.blood.spawn(x[low], x[low + 1] - RAD, x[low + 2], 0, -0.2, 0, 0.0022, 0.08, 0, c.id + 1);
  }
}

function alongWound({ def }: Creature, w: Wound): Float32Array {
  const { axis, slitL = 0, bone, ln, hole } = w;
  const out = new Float32Array(3);
  if (axis) xformDir(def.REST_INV, 16 * bone, axis[0], axis[1], axis[2], out, 0);
  else new Vector3().fromArray(ln).cross(UP).normalize().toArray(out);
  const away = either(1, -1) * uniform(0.15, 0.5) * Math.max(slitL, hole); // two loops of one wound lie side by side
  return out.map((v) => v * away);
}

const UP = new Vector3(0, 1, 0);
