// stimuli.ts: what an animal makes of what happens round it. The turned notice nothing, fighters and fierce ones little.

import type { Vector3 } from 'three';
import type { Car } from '../../../cars/car';
import { flat } from '../../../core/maths';
import { chance, uniform } from '../../../core/random';
import type { Creature } from '../../creature/creature';
import { isLiveZombie } from '../../human/states';
import { STANDS } from '../states';
import type { AnimalBrain } from './animal-brain';
import { culprit, fears } from './threat';

const MOST = 1.5; // fear
const SEEN = 1.4; // at most, of what happens to others

/**
 * The outer max keeps a low cap from calming an animal: at fear 1.45 a sight capped at 1.4 changes
 * nothing, while 1.3 + 0.4 ends at 1.4.
 */
const startle = (b: AnimalBrain, k: number, most = MOST): void => {
  b.fear = Math.max(b.fear, Math.min(most, b.fear + k));
};

/** At rest, and not yet afraid. */
const atEase = ({ a: { state } }: AnimalBrain): boolean => state === 'calm' || state === 'alert';

export function onHeard(b: AnimalBrain, pos: Vector3, dist: number, loud: number, by?: Creature): void {
  const { a } = b;
  const { phys } = a;
  if (isLiveZombie(a) || phys.dead || phys.conscious < 0.5) return;
  // Set before the branch below, so fighters and fierce ones know the place too.
  fears(b, pos, heardFrom(b, pos, by));
  const fright = loud * Math.exp(-dist / 18);
  if (b.fierce || b.fighting) {
    startle(b, 0.15 * fright);
    return;
  }
  // The habit grows after it is used, so the first shot has its full effect. For a small one 10 m
  // away with loudness 1 that is 0.5 * 0.574 * 1.6 = 0.46.
  startle(b, 0.5 * fright * b.temper.skittish * (1 - b.habit));
  if (dist > 8) b.habit = Math.min(0.6, b.habit + 0.05);
  if (a.state !== 'calm') return;
  a.setState('alert');
  b.alertT = uniform(0.6, 1.6);
}

const AT_HAND = 2; // m from the player's feet to the muzzle

/** A blast is feared where it was. */
function heardFrom({ a }: AnimalBrain, pos: Vector3, by?: Creature): Creature | 'player' | null {
  if (by) return by;
  const { position } = a.game.player;
  // With null the threat stays where the sound was, since followThreat then has nobody to follow.
  return flat(position.x - pos.x, position.z - pos.z) < AT_HAND ? 'player' : null;
}

const CHARGES = 8; // m

/**
 * Fighters remember who did it, fierce ones grow angry, and the rest charge or flee. The culprit
 * is never null: where nobody is near the place, the player is blamed.
 */
export function onHit(b: AnimalBrain, from: Vector3, by?: Creature): void {
  const { a } = b;
  if (isLiveZombie(a)) return;
  const who = culprit(b, from, by);
  fears(b, from, who);
  if (b.fighting) {
    // The player is left out because teamFight takes no player as a foe. It prefers lastAtk for 4
    // s from this time.
    if (a.fx && who !== 'player') {
      a.fx.lastAtk = who;
      a.fx.lastAtkT = a.time;
    }
    startle(b, 0.25);
    return;
  }
  if (b.fierce) {
    if (who === 'player') startle(b, 0.7);
    else {
      b.anger = Math.min(1.5, b.anger + 0.9);
      b.angerAt = who;
      // Not startle: this cap also pulls a greater fear down, from 1 to 0.6, so that anger
      // prevails.
      b.fear = Math.min(0.6, b.fear + 0.2);
    }
    return;
  }
  // The first hit gives at least 1.3 however calm it was, the second 1.5.
  b.fear = Math.min(MOST, Math.max(b.fear, 1) + 0.3);
  b.habit = b.repath = 0;
  const { root } = a.loco;
  // One that mauls keeps its hold and doesn't break off to charge.
  const free = STANDS.has(a.state) && a.state !== 'maul';
  const near = flat(root.x - from.x, root.z - from.z) < CHARGES;
  if (b.temper.charges && free && near && chance(0.45)) {
    b.chargeT = uniform(1.2, 1.7);
    a.setState('charge');
  } else if (atEase(b)) a.setState('flee');
}

export function onWitness(b: AnimalBrain, pos: Vector3, dist: number): void {
  if (isLiveZombie(b.a) || b.fierce || b.fighting) return;
  startle(b, 0.5 * Math.exp(-dist / 10) * b.temper.skittish, SEEN);
  // A sight doesn't replace a threat that it already knows.
  if (!b.knowsThreat) fears(b, pos, null);
}

export function onTrauma(b: AnimalBrain, k: number): void {
  if (!isLiveZombie(b.a)) startle(b, b.fierce ? 0.4 * k : k);
}

const MIDDLE = 0.05; // m beside a car's line, in which neither side is nearer

export function onHorn(b: AnimalBrain, car: Car, ahead: number, lat: number, inPath: boolean): void {
  const { a } = b;
  if (isLiveZombie(a) || b.fierce) return;
  startle(b, (inPath ? 0.6 : 0.25) * Math.exp(-ahead / 12) * b.temper.skittish, SEEN);
  if (!b.knowsThreat) fears(b, car.pos, null);
  if (inPath) dodge(b, car, ahead, lat);
  // Sooner than the 0.45 of an ordinary frame, so that a car's horn moves it at once.
  if (atEase(b) && b.fear > 0.3) a.setState('flee');
}

function dodge(b: AnimalBrain, car: Car, ahead: number, lat: number): void {
  // In the middle the id decides, so an animal keeps to one side from horn to horn. Math.sign(0)
  // would put the danger on the line itself and give no side.
  const side = Math.abs(lat) > MIDDLE ? Math.sign(lat) : b.a.id % 2 === 1 ? 1 : -1;
  const { heading, pos, spec } = car;
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  // A little beyond the car's line: who runs from there runs aside.
  const before = ahead + spec.len / 2;
  // With the car at z = -8, heading 0, 4 m long, 6 m ahead and lat 0.4, this is (-0.4, 0, 0): it
  // runs towards +x.
  b.danger.set(pos.x + s * before - c * side * 0.4, 0, pos.z + c * before + s * side * 0.4);
  b.dangerT = Math.max(b.dangerT, uniform(1.2, 1.8));
}

export function onDanger(b: AnimalBrain, pos: Vector3, radius: number, timeLeft: number): void {
  const { a } = b;
  const { root } = a.loco;
  if (isLiveZombie(a) || flat(root.x - pos.x, root.z - pos.z) > radius) return;
  b.danger.copy(pos);
  // Half a second longer than the fuse, so it doesn't stop just before the blast.
  b.dangerT = timeLeft + 0.5;
  startle(b, 0.5);
  if (atEase(b)) a.setState('flee');
}
