// hunting.ts: fierce animals: they stalk and run down whom they are hungry for or angry at, and hold on to it. The player is
// never prey.

import { Vector3 } from 'three';
import { flat } from '../../../core/maths';
import { chance, uniform } from '../../../core/random';
import { biteTick } from '../../biting/attack';
import { isShutIn } from '../../biting/shut-in';
import type { Creature } from '../../creature/creature';
import { groundTo, rootOf } from '../../creature/points';
import { isLiveZombie } from '../../human/states';
import { canPounce } from '../../zombie/prey';
import type { AnimalBrain } from './animal-brain';
import {
  ATK_SMALL,
  DOWN_A,
  growl,
  letVictimGo,
  pounce,
  pounceOf,
  snapAt,
  snapInAir,
  standOver,
  toward,
} from './attacks';
import { eat } from './feeding';
import { muzzleDown, turnTo, watch } from './goals';

/** True: it drives the body. */
export function hunt(b: AnimalBrain, dt: number, vmax: number): boolean {
  const { a } = b;
  const H = a.hunt;
  b.hunger = Math.min(1, b.hunger + dt / b.hungerT);
  b.anger *= Math.exp(-dt / 30);
  H.cd = Math.max(0, H.cd - dt);
  if (H.restT > 0) {
    H.restT -= dt;
    if (b.eatOn) watch(a, b.eatOn, 0.1);
    a.loco.headDown = 1;
    return true;
  }
  if (b.eatOn?.phys.dead && a.game.creatures.includes(b.eatOn)) {
    eat(b, b.eatOn, dt);
    return true;
  }
  b.eatOn = null;
  const angry = b.anger > 0.45;
  if ((!angry && b.hunger <= 0.75) || (b.fear > 1.2 && b.anger < 0.8)) return false;
  const target = angry && isPrey(b, b.angerAt) ? b.angerAt : choose(b, dt);
  if (target) engage(b, target, dt, vmax);
  return target !== null;
}

const isPrey = ({ a: { game } }: AnimalBrain, c: Creature | null): c is Creature =>
  c !== null && !c.phys.dead && !isLiveZombie(c) && game.creatures.includes(c);

function choose(b: AnimalBrain, dt: number): Creature | null {
  const { hunt: H } = b.a;
  H.scanT -= dt;
  if (H.scanT <= 0 || (H.target && !isPrey(b, H.target))) {
    H.scanT = 0.7;
    H.target = findPrey(b);
  }
  return H.target;
}

const FAR = 28; // m
const PREFERRED = 0.85; // x the distance of people

function findPrey(b: AnimalBrain): Creature | null {
  const { a } = b;
  const { root } = a.loco;
  let prey: Creature | null = null;
  let best = 2 * FAR;
  for (const c of a.game.creatures) {
    if (c === a || !isPrey(b, c) || isOwnKind(b, c)) continue;
    let d = groundTo(c, root.x, root.z) * (c.def.kind === 'human' ? PREFERRED : 1);
    if (d >= FAR) continue;
    if (isShutIn(c, a)) d += FAR; // in a car, and only when there is nobody else
    if (d >= best || !a.game.nav.joined(root.x, root.z, c.rag.x[0], c.rag.x[2])) continue;
    best = d;
    prey = c;
  }
  return prey;
}

/** Fierce, and of its size. */
const isOwnKind = ({ a }: AnimalBrain, { brain, def }: Creature): boolean =>
  def.kind === a.def.kind && brain !== undefined && 'fierce' in brain && brain.fierce === true;

// ---- the chase

const goal = new Vector3();

export function engage(b: AnimalBrain, target: Creature, dt: number, vmax: number): void {
  const { a, temper } = b;
  const { loco } = a;
  a.setState('hunt');
  rootOf(target, goal);
  const d = flat(goal.x - loco.root.x, goal.z - loco.root.z);
  const runs = d < temper.runs;
  watch(a, target, 0.5);
  loco.crouch = runs ? 0.2 : 0.4;
  loco.headDown = runs ? 0 : 0.25;
  const lies = DOWN_A.has(target.state);
  if (a.hunt.cd > 0 || (lies && temper.size === 's')) keepAtIt(b, target, d, vmax, lies);
  else b._steer(goal, runs ? vmax : 0.45 * vmax, 0.05, false);
  growl(b, dt, 2.5, 4);
  const gap = d - a.def.bodyR - (target.def.bodyR ?? 0.25);
  if (temper.size === 's') worry(b, target, dt, d, gap);
  else if (gap < 1 && a.hunt.cd <= 0 && canPounce(a, target)) pounce(b, target);
}

const BRAKES = 5; // m/s2
const moves = new Vector3();

/** Who can't pounce stays at its prey, d m away, with the muzzle, and doesn't run over it. */
function keepAtIt(b: AnimalBrain, target: Creature, d: number, vmax: number, lies: boolean): void {
  const { a } = b;
  const reach = muzzleDown(a);
  target.rag.comVel(moves);
  const closing = Math.sqrt(2 * BRAKES * Math.max(0, d - reach));
  if (b._steer(goal, Math.min(vmax, flat(moves.x, moves.z) + closing), reach, false)) turnTo(a, goal);
  if (lies && d < 2 * reach) a.loco.headDown = 1;
}

/** A small one pounces on who stands, else it snaps. `gap`: m between the two bodies. */
function worry(b: AnimalBrain, target: Creature, dt: number, d: number, gap: number): void {
  const { a } = b;
  const H = a.hunt;
  if (H.cd <= 0 && gap < 0.75 && d > a.def.bodyR + 0.15 && canPounce(a, target)) {
    if (!DOWN_A.has(target.state) && chance(0.7)) {
      pounce(b, target);
      return;
    }
    H.cd = uniform(1, 2);
  }
  H.snapT -= dt;
  if (H.snapT > 0 || gap >= 0.45 || isShutIn(target, a)) return;
  const bites = snapAt(a, target, 0.42, ATK_SMALL);
  H.snapT = bites ? uniform(0.55, 0.95) : 0.25;
  if (!bites) snapInAir(a, toward(a, target));
}

// ---- the hold

/** On a victim. */
export function hold(b: AnimalBrain, dt: number): void {
  const { a } = b;
  const { victim } = a.hunt;
  if (a.possessed?.jumpJust) {
    letVictimGo(a);
    a.hunt.cd = 1;
    a.setState('calm');
    return;
  }
  if (victim) standOver(a, victim);
  const how = biteTick(a, dt, a.hunt, pounceOf(b));
  if (how === 'hold') return;
  b.eatOn = victim; // if it dies before the animal is on its feet again
  if (how === 'free') b.anger = Math.min(1.5, b.anger + 0.4);
}
