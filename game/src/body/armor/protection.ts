// protection.ts: whether worn armour stops what strikes it, and what a stopped shot still does to the body behind it.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Creature } from '../creature/creature';
import { headOf } from '../creature/points';
import type { ShotTrace, SkinHit } from '../health/ballistics';
import { DROP } from '../health/fluids';
import type { ArmorZone } from './zones';
import { zoneAt } from './zones';

export type ArmorVerdict = { readonly stopped: true } | { readonly stopped: false; readonly speed: number };

const STOPPED: ArmorVerdict = { stopped: true };

const rest = new Float32Array(3);
const at = new Vector3(); // where the shot meets the skin
const normal = new Vector3();

/** What covers the place where a trace first meets the skin. Leaves that place and its normal in `at` and `normal`. */
function struck(
  c: Creature,
  [skin]: readonly SkinHit[],
  o: Readonly<Vector3>,
  d: Readonly<Vector3>,
): ArmorZone | null {
  if (!c.armor || !skin) return null;
  at.copy(o).addScaledVector(d, skin.t);
  normal.set(skin.nx, skin.ny, skin.nz);
  c.marks.toRest(skin.bone, at.x, at.y, at.z, rest);
  return zoneAt(c.armor, skin.bone, rest);
}

const BAND = 0.15; // of the stop energy, in which chance decides
const STEEPEST = 0.35; // least cosine that counts
const CRACKS = 250; // J, from which ceramic breaks

/**
 * Null where nothing is worn, else whether it stopped the shot or with which speed in m/s the shot goes on. `apK` divides
 * what armour holds. `by`: who fired, unless it was the player. Who cannot be hurt stops everything.
 */
export function armorCheck(
  c: Creature,
  res: ShotTrace | null,
  o: Readonly<Vector3>,
  d: Readonly<Vector3>,
  speed: number,
  mass: number,
  frag = false,
  apK = 1,
  by?: Creature,
): ArmorVerdict | null {
  if (!res) return null;
  if (c.invuln) return STOPPED;
  const { armor: worn } = c;
  const zone = struck(c, res.skin, o, d);
  if (!worn || !zone) return null;
  if (zone.c4) {
    if (worn.c4 && worn.boom < 0) worn.boom = uniform(0.04, 0.12);
    sparks(c, d, false, 6);
    return STOPPED;
  }
  const E = 0.5 * mass * speed ** 2;
  const T = zone.T / Math.max(STEEPEST, -d.dot(normal)) / apK;
  const { part } = zone;
  // This shot still meets the plate as it was.
  if (worn.vest && worn.vest.ceramicT > 0 && !frag && E > CRACKS && (part === 'front' || part === 'back')) {
    worn.vest.cracks[part]++;
  }
  if (chance(T === Number.POSITIVE_INFINITY ? 1 : 1 / (1 + Math.exp((E - T) / (BAND * T))))) {
    bluntHit(c, zone, d, E, mass * speed, frag, by);
    return STOPPED;
  }
  sparks(c, d, zone.hard, frag ? 2 : 5);
  c._armorPenT = c.time;
  const left = Math.max(0.15 * E, E - 0.75 * T);
  return { stopped: false, speed: speed * Math.sqrt(left / E) };
}

const PUSH = 1.6; // x its momentum: it hits flat
const BREAKS_RIBS = 2200; // J behind a plate that hands the blow on
const FELLS = 1500; // J

function bluntHit(
  c: Creature,
  zone: ArmorZone,
  d: Readonly<Vector3>,
  E: number,
  momentum: number,
  frag: boolean,
  by?: Creature,
): void {
  const { rag, phys, game } = c;
  const k = zone.blunt ?? 1;
  const i = nearestParticle(c);
  const J = PUSH * momentum * k;
  rag.impulse(i, J * d.x, J * d.y, J * d.z, 1 / S.sim.physicsHz);
  rag.wake();
  if (!frag) {
    phys.pain = Math.min(3, phys.pain + Math.min(1.2, E / 900) * k);
    if (k > 1.1 && E * k > BREAKS_RIBS) c._applyImpact(3 + (E * k - BREAKS_RIBS) / 600, i);
    if (zone.part === 'head' || zone.part === 'visor') {
      phys.concuss = Math.min(1, phys.concuss + Math.min(0.7, E / 2500));
    }
    const stands = c.state !== 'fallen' && c.state !== 'dead';
    if (E * k > FELLS * Math.min(1, k) && stands && chance(Math.min(0.9, 0.35 * k * k))) c.setState('fallen');
    c.lastHitT = c.time;
    c.flinch = Math.max(c.flinch, 0.4);
    c.brain?.onHit?.(by ? headOf(by, new Vector3()) : game.camera.position, false, by);
    game.onHumanHit?.(c);
  }
  sparks(c, d, zone.hard, frag ? 2 : 7);
  if (frag && !chance(0.25)) return;
  if (zone.hard) game.audio.clank(0.6, at);
  else game.audio.thud(1.4, game.camera.position.distanceTo(at));
}

function nearestParticle({ rag, def }: Creature): number {
  const { x, detached } = rag;
  let best = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0; i < def.NP; i++) {
    if (detached[i]) continue;
    const d2 = (x[3 * i] - at.x) ** 2 + (x[3 * i + 1] - at.y) ** 2 + (x[3 * i + 2] - at.z) ** 2;
    if (d2 >= least) continue;
    least = d2;
    best = i;
  }
  return best;
}

/** True when armour stops a blade. `stab`: soft pieces don't hold its point. */
export function armorBlade(
  c: Creature,
  res: ShotTrace | null,
  o: Readonly<Vector3>,
  d: Readonly<Vector3>,
  stab: boolean,
): boolean {
  const { audio } = c.game;
  if (!res) return false;
  if (c.invuln) {
    audio.thud(1.2, 2);
    return true;
  }
  const zone = struck(c, res.skin, o, d);
  if (!zone || zone.c4 || (stab && !zone.hard)) return false;
  sparks(c, d, zone.hard, 4);
  if (zone.hard) audio.clank(0.7, at);
  else audio.thud(1.5, 2);
  return true;
}

const away = new Vector3();

/** Sparks off steel, fibres out of cloth, at the place that was struck last. */
function sparks({ game }: Creature, d: Readonly<Vector3>, hard: boolean, count: number): void {
  if (hard && game.fire) {
    game.fire.sparks(at, normal, d, count);
    return;
  }
  away.copy(normal).multiplyScalar(0.7).addScaledVector(d, -0.3).normalize();
  game.blood.spray(at, away, count, 0.4, 1.6, 0.6, 0.003, 0.008, 0, DROP.DUST);
}

/** Of the speed of a blow to the head, what cracks the skull under each helmet. */
const HEAD_K: ReadonlyMap<string, number> = new Map([
  ['moto', 0.38],
  ['combat', 0.55],
  ['steel', 0.65],
  ['medieval', 0.7],
  ['hardhat', 0.82],
  ['diamond', 0.35],
]);

export const headImpactK = ({ armor }: Creature): number => HEAD_K.get(armor?.head ?? '') ?? 1;
