// corpses.ts: others have been here before. They lie in their cells for as long as somebody may see them.

import { Matrix4, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { moveFlat } from '../../core/move-flat';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { CELL, cellNumber, hash } from '../../world/maps/backrooms/hash';
import type { Corpse } from '../../world/maps/backrooms/placing';

const EVERY = 0.5; // s
const WAKING = 1; // s of the intro in which nobody is laid down
const MOST = 4;
const AROUND = 6; // cells
const NEAR = 8; // m: none pops up before the player
const FAR = 22;
const GONE = 32;
const DEPTHS = -25; // m

const at = new Vector3();
const turn = new Matrix4();
const back = new Matrix4();

export class Corpses {
  private readonly lying = new Map<number, Human>(); // by the number of their cell
  private wait = 1; // s

  constructor(
    private readonly game: Game,
    readonly cells: ReadonlyMap<number, Corpse>,
  ) {}

  /** `awake`: s since the player came to. */
  update(dt: number, awake: number): void {
    this.wait -= dt;
    if (this.wait > 0) return;
    this.wait = EVERY;
    this.clear();
    if (awake >= WAKING && this.lying.size < MOST && !S.debug.godMode) this.layNext(); // they would get up
  }

  /** Whoever has fallen out of the world, and corpses left behind. */
  private clear(): void {
    const { game, lying } = this;
    const held = game.drag?.grab?.h;
    for (const c of [...game.creatures]) {
      if (c !== held && rootOf(c, at).y < DEPTHS) game.remove(c);
    }
    for (const [cell, c] of lying) {
      if (game.creatures.includes(c) && c !== held && this.away(rootOf(c, at)) > GONE) game.remove(c);
      if (!game.creatures.includes(c)) lying.delete(cell);
    }
  }

  private away({ x, z }: { x: number; z: number }): number {
    const { position: p } = this.game.player;
    return Math.hypot(x - p.x, z - p.z);
  }

  private layNext(): void {
    const { position: p } = this.game.player;
    const [i, j] = [Math.floor(p.x / CELL), Math.floor(p.z / CELL)];
    for (let wi = i - AROUND; wi <= i + AROUND; wi++) {
      for (let wj = j - AROUND; wj <= j + AROUND; wj++) {
        const cell = cellNumber(wi, wj);
        const corpse = this.cells.get(cell);
        if (!corpse || this.lying.has(cell)) continue;
        const spot = { x: CELL * wi + corpse.x, z: CELL * wj + corpse.z };
        const away = this.away(spot);
        if (away < NEAR || away > FAR) continue;
        this.lying.set(cell, this.lay(spot, corpse, wi, wj));
        return;
      }
    }
  }

  private lay({ x, z }: { x: number; z: number }, { yaw, female }: Corpse, wi: number, wj: number): Human {
    const { game } = this;
    const c = game.spawn(x, z, yaw, 0, female ? { female } : null);
    layDown(c, yaw, hash(wi, wj, 36) < 0.5 ? 1 : -1);
    c.phys.kill('backrooms');
    c.setState('fallen');
    at.fromArray(c.rag.x, 3 * c.def.CHEST);
    game.blood._feedPool(at.x, 0, at.z, 700 + 900 * hash(wi, wj, 35));
    return c;
  }
}

/** Killed standing, a body would often sag onto its knees and stay there. */
function layDown(c: Creature, yaw: number, side: 1 | -1): void {
  const { rag, def } = c;
  rootOf(c, at).setY(0);
  const axis = new Vector3(Math.cos(yaw), 0, Math.sin(yaw));
  turn.makeRotationAxis(axis, (side * Math.PI) / 2).setPosition(at);
  moveFlat(rag.x, turn.multiply(back.makeTranslation(-at.x, 0, -at.z)));
  let lowest = Number.POSITIVE_INFINITY;
  for (let o = 1; o < 3 * def.NP; o += 3) lowest = Math.min(lowest, rag.x[o]);
  for (let o = 1; o < 3 * def.NP; o += 3) rag.x[o] += 0.03 - lowest;
  rag.px.set(rag.x);
  rag.x0.set(rag.x);
}
