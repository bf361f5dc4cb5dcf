// bodies.ts: the pressure and heat of an explosion on every body near it. What it tears is left to gore.ts.

import { Vector3 } from 'three';
import { armorBlast } from '../../body/armor/bomb';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { chance } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import type { Blast } from './explosion';
import { queueGore } from './gore';
import { isShielded, SHIELDED } from './shelter';

const REACH = 20; // m

const FASTEST = 16; // m/s
const PUSH = 0.012; // m/s for each kPa
const LEAST_PUSH = 0.05; // m/s
const RISE = 0.35; // share of the push that lifts

const HEAT_REACH = 1.1; // m, of a hand grenade
const ALIGHT = 0.7; // m
const SOOT_REACH = 2.2; // m

const INJURES = 15; // kPa at the chest
const FRIGHTENS = 25;

const way = new Vector3();
const core = new Vector3();

export function shakeBodies(game: Game, blast: Blast): void {
  for (const c of game.creatures) {
    if (c.invuln) continue;
    core.fromArray(c.rag.x, 3 * c.def.CORE);
    const d = core.distanceTo(blast.centre);
    if (d <= REACH) shakeBody(game, blast, c, isShielded(game, blast.centre, core, d));
  }
}

export function shakeBody(game: Game, blast: Blast, c: Creature, shielded: boolean): void {
  const { wet, OP } = blast;
  const root = rootOf(c, new Vector3()); // before anything moves
  const shield = shielded ? SHIELDED : 1;
  let chest = 0; // kPa
  for (let i = 0; i < c.def.NP; i++) {
    way.fromArray(c.rag.x, 3 * i).sub(blast.centre);
    const r = way.length() || 0.01;
    const P = OP(r) * shield;
    if (i === c.def.CHEST) chest = P;
    push(c, i, r, P, blast.opts.pushK ?? 1);
    if (!shielded && !wet) scorch(c, i, r, blast.big);
  }
  c.rag.wake();
  reel(c, blast, root, shield);
  if (chest > INJURES) c.phys.blast(chest);
  armorBlast(c, chest);
  queueGore(game, blast, c, root, shielded);
  if (chest > FRIGHTENS) c.brain?.onTrauma(Math.min(1.2, chest / 200));
}

/** `root`: where the body was. */
function reel(c: Creature, { OP, centre, opts: { pushK = 1 } }: Blast, root: Vector3, shield: number): void {
  way.subVectors(root, centre);
  const s = Math.min(FASTEST, PUSH * OP(way.length()) * shield) * pushK;
  c.onBlast(way.setY(0).normalize(), s);
}

/** `way` leads from the centre to the particle. One that rides on its bone would hand its push to the bone's ends. */
function push({ rag, def }: Creature, i: number, r: number, P: number, k: number): void {
  if (rag.attached[i]) return;
  const dv = Math.min(FASTEST * k, PUSH * P * k);
  if (dv <= LEAST_PUSH) return;
  const J = def.MASS[i] * dv;
  const h = 1 / S.sim.physicsHz;
  rag.impulse(i, (J * way.x) / r, J * ((0.7 * way.y) / r + RISE), (J * way.z) / r, h);
}

function scorch(c: Creature, i: number, r: number, big: number): void {
  const reach = HEAT_REACH * big;
  if (r < reach) {
    c.marks.addHeat(i, 0.45 * (1 - r / reach) ** 1.5);
    if (r < ALIGHT && chance(0.5)) c.ignite(i, 0.3);
  }
  if (r < SOOT_REACH) c.marks.addSoot(i, 0.9 * (1 - r / SOOT_REACH));
}
