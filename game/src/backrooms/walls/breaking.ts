// breaking.ts: bullets wear the walls down, explosions blow them out, and what nothing holds comes down after them.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import { plasterBreaks } from '../../fx/audio/events/maze';
import { Sprites } from '../../fx/sprites';
import type { Game } from '../../game';
import { dropHanging } from '../../handling/hanging';
import type { BoxSpec } from '../../world/course';
import { type BlockSpec, blockKey, ROWS } from '../../world/maps/backrooms/walls';
import { type Block, Blocks, besideInRun, contains } from './blocks';
import { Debris } from './debris';
import { Remnants } from './remnants';

const WEAR = { J: 1800, most: 1.2 }; // that a whole block takes
const SKIN = 0.02; // m inside a surface
const BLAST = { from: 45, surely: 120, wears: 150 }; // kPa
const BLAST_AROUND = 3.5; // m
const SEEN = 30; // m
const DUST = 300;

const centre = new Vector3();
const at = new Vector3();
const way = new Vector3();
const near = new Int32Array(512);

/** How a block breaks: along a unit direction, at v m/s; or by its own weight. */
interface Blow {
  readonly dir: Readonly<Vector3>;
  readonly v: number;
}

export class Walls {
  readonly blocks: Blocks;
  readonly debris: Debris;
  readonly remnants: Remnants;
  readonly dust: Sprites;

  constructor(
    private readonly game: Game,
    specs: readonly BlockSpec[],
    /** The copy that is nearest to the eye has gone. */
    private readonly onGone: (box: BoxSpec) => void,
  ) {
    const { scene } = game.world;
    this.blocks = new Blocks(specs);
    this.dust = new Sprites(scene, DUST, 'mist');
    this.debris = new Debris(scene);
    this.remnants = new Remnants(scene);
  }

  /** Once a frame of dt s of real time. */
  update(dt: number): void {
    this.debris.update(dt);
    this.remnants.upload();
    this.dust.update(dt);
  }

  // ---- blows

  /** A bullet of E joules ended at p, in a surface with the normal n. */
  shot(p: Vector3, n: Vector3, dir: Vector3, E: number): void {
    const block = this.blockAt(at.copy(p).addScaledVector(n, -SKIN));
    if (!block) return;
    this.chip(p, n);
    const left = this.blocks.hurt(block.key, Math.min(WEAR.most, E / WEAR.J));
    if (left <= 1e-9) this.break(block.key, { dir, v: 4 });
  }

  private blockAt({ x, y, z }: Vector3): Block | null {
    const count = this.game.world.boxesIn(x - 0.05, z - 0.05, x + 0.05, z + 0.05, near, 64);
    for (let i = 0; i < count; i++) {
      const block = this.blocks.byBox.get(near[i]);
      if (block && this.blocks.stands(block.key) && contains(block.ref, x, y, z, 0.01)) return block;
    }
    return null;
  }

  private chip(p: Vector3, n: Vector3): void {
    const aside = () => uniform(-0.5, 0.5);
    for (let i = 0; i < 4; i++) {
      const [vx, vy, vz] = [1.5 * n.x + aside(), n.y + uniform(0, 0.5), 1.5 * n.z + aside()];
      this.dust.spawn(p.x, p.y, p.z, vx, vy, vz, 0.08, 0.5, 1.2, 0.8);
    }
    at.copy(p).addScaledVector(n, 0.03);
    const up = uniform(0.8, 1.8);
    this.debris.throw(uniform(0.02, 0.055), at, 2 * n.x + aside(), up, 2 * n.z + aside());
  }

  /** `OP`: kPa at d m. */
  blast({ x, y, z }: Readonly<Vector3>, OP: (d: number) => number): void {
    const r = BLAST_AROUND;
    const count = this.game.world.boxesIn(x - r, z - r, x + r, z + r, near);
    for (const box of near.slice(0, count)) {
      const block = this.blocks.byBox.get(box);
      if (!block || !this.blocks.stands(block.key)) continue;
      way.copy(middle(block.ref)).sub(at.set(x, y, z));
      const P = OP(Math.max(0.2, way.length() - 0.3));
      if (P < BLAST.from) continue;
      if (chance((P - BLAST.from) / (BLAST.surely - BLAST.from))) {
        const dir = way.setY(0).normalize().clone();
        this.break(block.key, { dir, v: Math.min(12, P / 30) });
      } else this.blocks.hurt(block.key, P / BLAST.wears);
    }
  }

  // ---- what breaks

  /** All copies at once. Without a blow it comes down by itself. */
  break(key: string, blow: Blow | null): void {
    const { blocks, game } = this;
    if (!blocks.stands(key)) return;
    blocks.take(key);
    const eye = game.camera.position;
    const seen = (p: Readonly<Vector3>) => Math.hypot(p.x - eye.x, p.z - eye.z) < SEEN;
    for (const { p, size, long } of this.remnants.drop(key)) {
      if (!seen(p) || size.y <= 0.08) continue;
      this.debris.throw(Math.min(0.25, 0.7 * long), p, uniform(-0.5, 0.5), -0.5, uniform(-0.5, 0.5));
    }
    const copies = blocks.copiesOf(key);
    this.remnants.leave(blocks, copies);
    const away = ({ ref }: Block) => middle(ref).setY(eye.y).distanceTo(eye);
    const nearest = copies.reduce((best, copy) => (away(copy) < away(best) ? copy : best));
    for (const copy of copies) {
      game.world.hideBox(copy.box);
      this.letGo(copy);
      if (seen(middle(copy.ref))) this.shatter(copy.ref, blow);
    }
    middle(nearest.ref);
    if (blow) plasterBreaks(game.audio, centre);
    else game.audio.impact('hard', centre);
    this.onGone(nearest.ref);
    this.bringDownAbove(nearest);
  }

  private shatter({ min, max }: BoxSpec, blow: Blow | null): void {
    const within = () => at.set(uniform(min[0], max[0]), uniform(min[1], max[1]), uniform(min[2], max[2]));
    const pieces = blow ? 5 : 3;
    for (let i = 0; i < pieces; i++) {
      const size = 0.08 + uniform(0, blow ? 0.2 : 0.35);
      const vx = (blow ? blow.dir.x * blow.v : 0) + uniform(-1, 1);
      const vz = (blow ? blow.dir.z * blow.v : 0) + uniform(-1, 1);
      this.debris.throw(size, within(), vx, blow ? uniform(0.5, 1.5) : uniform(-1, 0), vz);
    }
    for (let i = 0; i < 8; i++) {
      const { x, y, z } = within();
      const [vx, vy, vz] = [uniform(-0.6, 0.6), uniform(0, 0.4), uniform(-0.6, 0.6)];
      this.dust.spawn(x, y, z, vx, vy, vz, 0.3, 0.9, uniform(2.5, 4.5), 1);
    }
  }

  /** Nobody sleeps, hangs or is tied to what isn't there any more. */
  private letGo({ ref, box }: Block): void {
    const { creatures, grips } = this.game;
    const p = middle(ref);
    for (const c of creatures) {
      const o = 3 * c.def.ROOT;
      if (c.rag.sleeping && Math.hypot(c.rag.x[o] - p.x, c.rag.x[o + 2] - p.z) < c.def.reach + 1)
        c.rag.wake();
      if (c.grip?.box === box) grips.release(c);
    }
    dropHanging(this.game, [...ref.min, ...ref.max]);
  }

  /** A block stays up only with one beside it. What falls does so in a later frame. */
  private bringDownAbove(block: Block): void {
    const row = block.row + 1;
    if (row === ROWS) return;
    const [i, j] = block.key.split(',').map(Number);
    const above = { ...block, row, key: blockKey(i, j, block.edge, block.col, row) };
    const { blocks, game } = this;
    if (!blocks.stands(above.key) || besideInRun(above).some((key) => blocks.stands(key))) return;
    game.later.push(() => this.break(above.key, null));
  }
}

/** Writes `centre`. */
function middle({ min, max }: BoxSpec): Vector3 {
  return centre.set((min[0] + max[0]) / 2, (min[1] + max[1]) / 2, (min[2] + max[2]) / 2);
}
