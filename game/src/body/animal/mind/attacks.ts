// attacks.ts: how animals attack with their teeth. The bites themselves are those of all who bite.

import { Vector3 } from 'three';
import { clamp, flat } from '../../../core/maths';
import { uniform } from '../../../core/random';
import { type AttackParams, lungeAt } from '../../biting/attack';
import { biteAt } from '../../biting/bites';
import { kick } from '../../biting/kick';
import type { Creature } from '../../creature/creature';
import { chestOf, headOf, rootOf } from '../../creature/points';
import type { Particle } from '../../shape/body-def';
import type { Animal } from '../animal';
import type { AnimalBrain } from './animal-brain';
import { muzzleDown, turnTo } from './goals';

const ATK_BIG: AttackParams = {
  state: 'maul',
  dmg: 1.4,
  every: [0.4, 0.3],
  chunkP: 0.4,
  chunks: 3,
  claw: true,
  lunge: 5.5,
  knock: 6,
  maxHold: 25,
  freeK: 0.08,
  deadHold: 2.5,
};

/** The pounce of a small one. */
const ATK_SMALL_P: AttackParams = {
  state: 'maul',
  dmg: 0.6,
  every: [0.45, 0.35],
  chunkP: 0.1,
  chunks: 1,
  claw: false,
  lunge: 4.2,
  knock: 3.2,
  maxHold: 7,
  freeK: 0.3,
  deadHold: 1.2,
};

/** One bite, and back. */
export const ATK_SMALL: AttackParams = { ...ATK_SMALL_P, dmg: 0.55, chunkP: 0.08 };

export const ATK_EAT: AttackParams = { ...ATK_BIG, dmg: 0.8, chunkP: 0.3, chunks: 4, claw: false };

export const pounceOf = ({ temper }: AnimalBrain): AttackParams =>
  temper.size === 'l' ? ATK_BIG : ATK_SMALL_P;

/** In which small ones don't pounce on anybody. */
export const DOWN_A: ReadonlySet<string> = new Set(['fallen', 'crawl', 'unconscious', 'dead', 'sitwall']);

const KEEPS = 0.35; // of its speed: the rest has gone into the victim

export function pounce(b: AnimalBrain, on: Creature): void {
  lungeAt(b.a, on, b.a.hunt, pounceOf(b));
  b.a.loco.vel.multiplyScalar(KEEPS);
}

/** Without falling over, as who is pushed off does. */
export function letVictimGo(a: Animal): void {
  const { hunt } = a;
  if (hunt.victim?.grabbedBy === a) hunt.victim.grabbedBy = null;
  hunt.victim = null;
}

const mouth = new Vector3();
const at = new Vector3();

const FOLLOWS = 3; // m/s

/** With the muzzle on its chest. */
export function standOver(a: Animal, victim: Creature): void {
  const { root } = a.loco;
  chestOf(victim, at);
  const dx = at.x - root.x;
  const dz = at.z - root.z;
  const d = flat(dx, dz) || 1;
  const speed = clamp(5 * (d - muzzleDown(a)), 0, FOLLOWS);
  a.want.set((speed * dx) / d, 0, (speed * dz) / d);
  turnTo(a, at);
  a.loco.crouch = a.loco.headDown = 1;
}

/** Bites what of the body is nearest to the mouth. False: nothing within `reach` m. */
export function snapAt(a: Animal, on: Creature, reach: number, O: AttackParams): boolean {
  const { def, rag } = on;
  headOf(a, mouth);
  let nearest: Particle | -1 = -1;
  let best = reach;
  for (let i = 0; i < def.NP; i++) {
    if (rag.attached[i] || rag.detached[i]) continue;
    const d = at.fromArray(rag.x, 3 * i).distanceTo(mouth);
    if (d >= best) continue;
    best = d;
    nearest = i;
  }
  if (nearest === -1) return false;
  biteAt(a, on, nearest, a.hunt, O);
  return true;
}

const SNAP = 2.5; // m/s

export function snapInAir(a: Animal, { x, y, z }: Vector3): void {
  kick(a, a.def.HEAD, SNAP * x, SNAP * y, SNAP * z);
}

export const toward = (a: Animal, c: Creature): Vector3 => chestOf(c, at).sub(headOf(a, mouth)).normalize();

const HEARD = 40; // m

/** Now and then: after `least` s, or up to `more` s later. */
export function growl(b: AnimalBrain, dt: number, least: number, more: number): void {
  const { hunt } = b.a;
  hunt.growlT -= dt;
  if (hunt.growlT > 0) return;
  hunt.growlT = uniform(least, least + more);
  growlNow(b);
}

export function growlNow({ a, temper }: AnimalBrain): void {
  const { audio, camera } = a.game;
  rootOf(a, at);
  const heard = flat(camera.position.x - at.x, camera.position.z - at.z) < HEARD;
  if (heard) audio.vocal('growl', at, temper.size);
}
