// biting.ts: a shark bites, holds on and shakes its head.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { chance, uniform } from '../core/random';
import { S } from '../core/settings';
import { swing } from './pose';
import type { Shark } from './shark';
import { isInCar } from './smell';

const V_HOLD = 0.7; // m/s
const HOLD_ON = 0.45; // strength of the bites after the first
const FADES = 0.25; // s in which the shaking begins, and ends
const MIST_EVERY = 0.05; // s
const LEFT_ALONE = 3; // s
const SPLASHES = 0.6; // m below the surface
const PULL = { f: 2200, kp: 360, cx: 0, cz: 0 }; // N; stiffness; m: see PullOut

const way = new Vector3(); // out of the body, to the mouth
const at = new Vector3(); // on its skin
const axis = new Vector3();

export function bite(s: Shark, c: Creature, pi: number): void {
  const { mouth, sea, game } = s;
  s.enter('hold');
  s.prey = c;
  s.pi = pi;
  s.grip = firmest(c, pi);
  s.holdT = uniform(1.6, 2.8);
  s.biteT = 0.55;
  s.mistT = 0;
  s.jawT = 0.25;
  c.grabbedBy = null;
  s._chomp(c, pi, 1);
  if (mouth.y > sea - SPLASHES) game.water.splash(mouth.x, mouth.z, 40, 3.5, 1.2);
}

export function chomp(s: Shark, c: Creature, pi: number, k: number): void {
  const { mouth, game } = s;
  const { phys } = c;
  at.fromArray(c.rag.x, 3 * pi);
  way.subVectors(mouth, at);
  if (way.lengthSq() < 1e-8) way.set(0, 1, 0);
  at.addScaledVector(way.normalize(), c.def.RADIUS[pi]);
  game.audio.bite(at, true);
  if (c.invuln) return;
  wound(c, k);
  phys.pain = Math.min(3, phys.pain + 1.5 * k);
  phys.scare(1);
  c.lastHitT = c.time;
  c.flinch = Math.max(0.6, c.flinch);
  c.marks.dirty = true;
  c.rag.wake();
  game.water.blood(at.x, at.y, at.z, 60 * k);
  game.onHumanHit(c);
  c.brain?.onHit(mouth, false);
}

/** Rows of teeth, at `at`: the first bite is the deepest. */
function wound(c: Creature, k: number): void {
  const bone = c.nearestBone(at.x, at.y, at.z);
  for (let n = 0; n < (k >= 1 ? 3 : 1); n++) {
    axis.set(uniform(-1, 1), uniform(-1, 1), uniform(-1, 1)).cross(way).normalize();
    const { x, y, z } = at;
    const o = 0.04 * (n - 1); // m
    const long = uniform(0.05, 0.08) * k;
    const gape = uniform(0.015, 0.025) * k;
    const [px, py, pz] = [x + o * axis.x, y + o * axis.y, z + o * axis.z];
    const w = c.gash(bone, px, py, pz, way.x, way.y, way.z, axis, long, gape);
    c.phys.addBleed('tissue', 'a.shark', uniform(5, 10) * k, false, w, 0.35);
    if (n > 0) continue;
    if (chance(0.55 * k)) {
      w.arterial = true;
      c.phys.addBleed('artery', 'a.shark', uniform(10, 20), false, w, 0.6);
    }
    if (bone !== c.def.HEAD_BONE && chance(0.7 * k)) c.addCavity(w, false, uniform(0.03, 0.055));
  }
}

/** Once a frame while it holds somebody. */
export function hold(s: Shark, dt: number): void {
  const { prey, pi, p, yaw, modeT, holdT } = s;
  s.vT = V_HOLD;
  s.goal.set(p.x + 3 * Math.sin(yaw), p.y, p.z + 3 * Math.cos(yaw));
  if (!prey || !holdsOn(s)) {
    s._release();
    return;
  }
  s.thrash = Math.min(1, modeT / FADES) * (1 - Math.max(0, modeT - (holdT - FADES)) / FADES);
  pullOut(s, prey);
  s.biteT -= dt;
  if (s.biteT <= 0) {
    s.biteT = uniform(0.3, 0.4);
    s._chomp(prey, pi, HOLD_ON);
    s._yank(prey, pi);
  }
  cloud(s, dt);
  if (modeT >= holdT) s._tear(prey, pi);
}

/** Whether there is still something in its jaws. Another shark may have swallowed it. */
function holdsOn({ game, prey, pi }: Shark): boolean {
  return prey !== null && pi >= 0 && game.creatures.includes(prey) && !prey.sharkEaten?.[pi];
}

/** Out of a car by its door, which stands ajar, or is off. */
function pullOut(s: Shark, c: Creature): void {
  const { x, y, z } = s.mouth;
  const car = s._wetCar(c);
  const door = car && s._preyDoor(car, c);
  if (door && !door.off) door.target = door.d.max;
  if (!isInCar(c)) c.extractPull = null;
  else if (c.extractPull) Object.assign(c.extractPull, PULL, { x, y, z });
  else c.extractPull = { ...PULL, x, y, z };
}

function cloud(s: Shark, dt: number): void {
  s.mistT -= dt;
  if (s.mistT > 0) return;
  s.mistT = MIST_EVERY;
  const { x, y, z } = s.mouth;
  const aside = () => uniform(-0.25, 0.25);
  s.game.water.blood(x + aside(), y + uniform(-0.15, 0.15), z + aside(), uniform(30, 60));
}

export function yank(s: Shark, c: Creature, pi: number): void {
  const { yaw } = s;
  const m = c.def.MASS[pi];
  const side = 4.5 * m * swing(s);
  c.rag.impulse(pi, side * Math.cos(yaw), 0.6 * m, -side * Math.sin(yaw), 1 / S.sim.physicsHz);
  c.flinch = Math.max(0.7, c.flinch);
}

const BESIDE = 0.2; // m
const FIRM = 2.5; // x as heavy: a hand holds by itself

/** The jaws close round a joint beside what they bite, if that is much heavier: by its toes alone a foot would flap about. */
function firmest({ def: { MASS, NP, REST }, rag }: Creature, pi: number): number {
  let best = pi;
  for (let i = 0; i < NP; i++) {
    if (rag.attached[i] || MASS[i] < FIRM * MASS[best] || rag.detached[i] !== rag.detached[pi]) continue;
    const [x, y, z] = [0, 1, 2].map((k) => REST[3 * i + k] - REST[3 * pi + k]);
    if (Math.hypot(x, y, z) < BESIDE) best = i;
  }
  return best;
}

/** In every substep: the body hangs from its jaws, as from the drag tool, which is stronger. */
export function anchor(s: Shark): void {
  const { mode, prey, grip, mouth, mouthV } = s;
  if (mode !== 'hold' || !prey || !holdsOn(s) || prey.rag.grabI >= 0) return;
  // The pull is damped as if its aim stood still: aimed so far ahead, it brakes only what moves otherwise than the jaws
  const ahead = S.drag.damping / S.drag.stiffness; // s
  const { x, y, z } = mouthV;
  prey.rag.setGrab(grip, mouth.x + ahead * x, mouth.y + ahead * y, mouth.z + ahead * z);
}

export function release(s: Shark): void {
  const { prey } = s;
  if (prey) prey.extractPull = null;
  s.giveUp(LEFT_ALONE);
  s.enter('patrol');
  s.thrash = 0;
  s.pi = -1;
}
