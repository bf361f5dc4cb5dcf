// infection.ts: how somebody turns: a fever, spasms on the ground, and then the body rises and nothing but the loss of its
// brain stops it.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import { sizeOf } from '../biting/attack';
import { kick } from '../biting/kick';
import type { Creature } from '../creature/creature';
import { headOf, rootOf } from '../creature/points';
import { WOUND } from '../creature/wound-kind';
import { isAnimal, isPerson } from '../human/person';
import { keepColours, pale } from './pallor';
import { type Infection, Zombie } from './record';

/** Lies there and turns. */
export const isTurning = ({ zInf }: Creature): boolean => zInf?.stage === 'turning';

/** False for who carries it already, and for who can never rise. */
export function infect(c: Creature, injected: boolean): boolean {
  if (c.zombie || c.invuln || (c.zInf && c.zInf.stage !== 'never') || brainGone(c)) return false;
  c.zInf = {
    ...{ t: 0, stage: 'incubate', injected, turnAt: injected ? uniform(1, 2) : uniform(25, 50) },
    ...{ t2: 0, dur: 0, spT: 0.5 },
  };
  return true;
}

function brainGone({ phys, def, rag, wounds }: Creature): boolean {
  if (phys.killed || phys.brainHit || phys.deathCause === 'brain' || phys.deathCause === 'trauma')
    return true;
  if (def.CUT_NECK !== undefined && rag.severed[def.CUT_NECK]) return true;
  return wounds.some(({ kind, detached }) => kind === WOUND.HEAD_DEFECT && !detached);
}

/** Once a frame, after the body's own physiology and before anything that asks it. */
export function zombieTick(c: Creature, dt: number): void {
  const { zInf, zombie } = c;
  if (zombie) {
    if (!zombie.dead) goOn(c, zombie, dt);
  } else if (zInf && zInf.stage !== 'never' && zInf.stage !== 'done') sicken(c, zInf, dt);
}

// ---- before it rises

function sicken(c: Creature, I: Infection, dt: number): void {
  const { phys } = c;
  I.t += dt;
  if (phys.dead && brainGone(c)) {
    I.stage = 'never';
    return;
  }
  if (I.stage === 'incubate') {
    const fever = !I.injected && I.t > 0.55 * I.turnAt;
    if (fever) phys.painBase = Math.max(phys.painBase, (0.6 * I.t) / I.turnAt);
    if (I.t >= I.turnAt || phys.dead) fall(c, I);
    return;
  }
  I.t2 += dt;
  if (!phys.dead) {
    phys.conscious = Math.min(0.12, phys.conscious);
    phys.painBase = 0;
  }
  const k = Math.min(1, I.t2 / I.dur);
  spasm(c, I, k, dt);
  if (I.t2 - dt < 0 || Math.floor(PALER * I.t2) !== Math.floor(PALER * (I.t2 - dt))) pale(c, k);
  if (I.t2 >= I.dur) rise(c, I);
}

const PALER = 10; // times a second: a body's colours are 115 KB

function fall(c: Creature, I: Infection): void {
  const { phys } = c;
  I.stage = 'turning';
  I.t2 = 0;
  I.dur = I.injected ? 3.5 : phys.dead ? uniform(6, 12) : uniform(8, 14);
  if (!phys.dead) phys.convulse = Math.max(phys.convulse, 0.7 * I.dur);
  keepColours(c);
}

const at = new Vector3();

function spasm(c: Creature, I: Infection, k: number, dt: number): void {
  I.spT -= dt;
  if (I.spT > 0 || c.grabbed) return;
  I.spT = (0.9 - 0.6 * k) * uniform(0.5, 1.5);
  const { def, rag, game } = c;
  rag.wake();
  const f = 2 + 3 * k;
  kick(c, def.CHEST, f * uniform(-0.5, 0.5), 1.3 * f, f * uniform(-0.5, 0.5));
  const limbs = [...def.HANDS.map(([, hand]) => hand), ...def.FEET.map(([ankle]) => ankle)];
  const g = 5 + 6 * k;
  for (let n = 0; n < 2; n++) {
    const i = limbs[Math.floor(Math.random() * limbs.length)];
    if (i === undefined || rag.detached[i]) continue;
    kick(c, i, g * uniform(-0.5, 0.5), g * uniform(0.3, 1.3), g * uniform(-0.5, 0.5));
  }
  if (!chance(0.25 + 0.4 * k)) return;
  rootOf(c, at).y += 0.3;
  game.audio.vocal(chance(0.5) ? 'gurgle' : 'groan', at, sizeOf(c));
}

function rise(c: Creature, I: Infection): void {
  const { phys } = c;
  I.stage = 'done';
  c.zombie = new Zombie(c.def.kind === 'human');
  phys.dead = phys.killed = phys.cardiacArrest = false;
  phys.heart = Math.max(0.3, phys.heart);
  phys.conscious = 1;
  phys.convulse = 0;
  phys.deathCause = '';
  pale(c, 1);
  // The setter of states never leaves death.
  c.state = 'fallen';
  c.stateT = 0;
  if (isPerson(c)) {
    c.loco.mode = 'hold';
    c.stayPut = false;
    const { seat } = c.brain;
    if (seat?.by === c) seat.by = null;
    Object.assign(c.brain, { fear: 0, knowsThreat: false, attempts: 0, coverPt: null, seat: null });
  } else if (isAnimal(c)) {
    c.loco.mode = 'hold';
    Object.assign(c.brain, { fear: 0, knowsThreat: false, attempts: 0 });
  }
  c.rag.wake();
  c.game.onHumanHit(c);
}

// ---- risen

function goOn(c: Creature, Z: Zombie, dt: number): void {
  const { phys, game } = c;
  if (brainGone(c)) {
    die(c, Z);
    return;
  }
  phys.dead = phys.cardiacArrest = phys.hold = false;
  phys.conscious = 1;
  phys.brainO2 = S.physio.brainO2Reserve;
  phys.brainDamage = Math.min(0.4, phys.brainDamage);
  phys.pain = phys.painBase = phys.fear = phys.adrenaline = 0;
  phys.sedation = phys.convulse = phys.concuss = 0;
  phys.blood = Math.max(0.82 * phys.volume, phys.blood);
  Z.groanT -= dt;
  if (Z.groanT > 0) return;
  Z.groanT = uniform(3, 9);
  headOf(c, at);
  if (at.distanceTo(game.camera.position) >= 45) return;
  const hunts = Z.target !== null || c.state === 'flee' || c.state === 'hunt';
  const sound = hunts && chance(0.35) ? 'snarl' : chance(0.35) ? 'gurgle' : 'groan';
  game.audio.vocal(sound, at, sizeOf(c));
}

function die(c: Creature, Z: Zombie): void {
  Z.dead = true;
  if (Z.victim?.grabbedBy === c) Z.victim.grabbedBy = null;
  c.phys.kill(c.phys.deathCause || 'brain');
  c.setState('dead');
}
