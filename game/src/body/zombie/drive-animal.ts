// drive-animal.ts: what an animal that has turned does: it runs at its prey, pounces and bites, and gets up or drags itself
// as long as there is anything to do it with.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import type { PossessInput } from '../../player/chip/host-keys';
import type { Animal } from '../animal/animal';
import type { AnimalBrain } from '../animal/mind/animal-brain';
import { standOver } from '../animal/mind/attacks';
import { USELESS } from '../animal/states';
import { biteTick, letGo, lungeAt, sizeOf } from '../biting/attack';
import { frontOf } from '../biting/front';
import type { Creature } from '../creature/creature';
import { rootOf } from '../creature/points';
import { canPounce, isPrey, isThere, scan, ZATK } from './prey';
import type { Zombie } from './record';

const at = new Vector3();

/** One frame, in place of all that animals do. */
export function driveAnimal(b: AnimalBrain, Z: Zombie, dt: number): void {
  const { a } = b;
  const { loco, possessed: input, state } = a;
  Z.cd = Math.max(0, Z.cd - dt);
  if (state === 'zbite') {
    if (Z.victim) standOver(a, Z.victim);
    if (input?.jumpJust) letGo(a, Z, 0.8);
    else biteTick(a, dt, Z, ZATK);
  } else if (state === 'getup') getUp(a, Z);
  else if (state === 'fallen' || state === 'unconscious' || state === 'dead') lie(a, Z);
  else {
    const prey = findPrey(a, Z, dt);
    if (state === 'drag') drag(b, Z, prey);
    else if (!standsUp(a)) a.setState('fallen');
    else {
      if (state !== 'zwalk') a.setState('zwalk');
      loco.headDown = 0.3;
      if (input) lead(a, Z, input);
      else if (Z.restT > 0) Z.restT -= dt;
      else if (prey) chase(b, Z, prey);
      else wander(b, Z, dt);
    }
  }
}

function findPrey(a: Animal, Z: Zombie, dt: number): Creature | null {
  scan(a, Z, dt);
  return isThere(a, Z.target) ? Z.target : null;
}

// ---- on the ground

const TRIES = 5;

function getUp(a: Animal, Z: Zombie): void {
  const { loco, support } = a;
  if (loco.mode === 'stand') {
    Z.fails = 0;
    a.setState('zwalk');
  } else if (support < 0.25 && loco.seqStage === 'stand') {
    Z.fails++;
    a.setState('fallen');
  }
}

function lie(a: Animal, Z: Zombie): void {
  if (a.state !== 'fallen') {
    a.state = 'fallen'; // the setter of states never leaves death
    a.stateT = 0;
    a.loco.mode = 'hold';
  }
  const { grabbed, possessed: input, stateT } = a;
  if (grabbed || stateT < (input ? 0.5 : 1 + 0.6 * Z.fails)) return;
  let good = 0;
  let bad = 0;
  for (const leg of a.caps.leg) {
    if (leg > 0.45) good++;
    if (leg < USELESS) bad++;
  }
  const tries = input ? input.jumpJust : Z.fails < TRIES;
  if (good >= 3 && tries) a.setState('getup');
  else if (bad <= 2 && good >= 2 && (!input || input.mag > 0.3)) a.setState('drag');
}

function drag(b: AnimalBrain, Z: Zombie, prey: Creature | null): void {
  const { a } = b;
  const { caps, loco, possessed: input } = a;
  for (let leg = 0; leg < 4; leg++) {
    if (loco.drag[leg] || caps.leg[leg] >= 0.4) continue;
    a.setState('fallen');
    return;
  }
  const speed = 0.45 * Math.sqrt(loco.Z.H);
  if (input) {
    at.set(loco.root.x + 4 * input.mx, 0, loco.root.z + 4 * input.mz);
    if (input.mag > 0.1) b._steer(at, speed, 0.2);
    lookAt(a, input.aimPt.x, input.aimPt.y, input.aimPt.z);
    if (input.fireJust && Z.cd <= 0) pounce(a, Z, input, 0, 1);
  } else if (prey) {
    b._steer(rootOf(prey, at), speed, 0.2);
    lookAt(a, at.x, 0.5, at.z);
    if (inReach(a, at) && Z.cd <= 0 && canPounce(a, prey)) lungeAt(a, prey, Z, ZATK);
  }
}

// ---- on its feet

function standsUp({ balanceErr, caps, loco, support }: Animal): boolean {
  let good = 0;
  for (let leg = 0; leg < 4; leg++) {
    const useless = caps.leg[leg] < USELESS;
    loco.carry[leg] = useless ? 1 : 0;
    if (!useless) good++;
  }
  return good >= 3 && balanceErr <= 0.5 * loco.Z.H && support >= 0.3;
}

const RUNS = 4.2; // m/s, of an animal 1 m high, like the speeds below
const TROTS = 1.4;
const ROAMS = 0.5;
const NEAR = 16; // m, from where it runs

function lead(a: Animal, Z: Zombie, input: PossessInput): void {
  const { loco, want } = a;
  const runs = input.sprint && input.mag > 0.1;
  const speed = (runs ? RUNS * Z.speed : TROTS) * Math.sqrt(loco.Z.H);
  want.set(input.mx * speed, 0, input.mz * speed);
  a.face = input.face;
  if (runs) loco.headDown = 0;
  lookAt(a, input.aimPt.x, input.aimPt.y, input.aimPt.z);
  if (!input.fireJust || Z.cd > 0 || pounce(a, Z, input, 0.6, 0.8)) return;
  Z.cd = 0.7;
  a.game.audio.vocal('snarl', rootOf(a, at), sizeOf(a));
}

function chase(b: AnimalBrain, Z: Zombie, prey: Creature): void {
  const { a } = b;
  const { root, Z: size } = a.loco;
  rootOf(prey, at);
  const near = flat(at.x - root.x, at.z - root.z) < NEAR;
  b._steer(at, (near ? RUNS * Z.speed : TROTS) * Math.sqrt(size.H), 0.2);
  lookAt(a, at.x, 0.8, at.z);
  if (inReach(a, at) && Z.cd <= 0 && canPounce(a, prey)) lungeAt(a, prey, Z, ZATK);
}

function wander(b: AnimalBrain, Z: Zombie, dt: number): void {
  const { loco } = b.a;
  Z.wanderT -= dt;
  if (Z.wanderT <= 0 || !b.hasDest) {
    b._wander(loco.root);
    Z.wanderT = uniform(4, 10);
  }
  if (b.hasDest && b._steer(b.dest, ROAMS * Math.sqrt(loco.Z.H), 0.6)) b.hasDest = false;
}

function lookAt({ loco }: Animal, x: number, y: number, z: number): void {
  loco.look.set(x, y, z);
  loco.lookActive = true;
}

/** m from the loins: an animal pounces with its head, which is far ahead of them. */
const reachOf = ({ def, loco: { Z } }: Animal): number =>
  Math.max(def.bodyR + 0.55, 0.5 * Z.len + 0.85 * Z.neck + 1.5 * Z.hs + 0.2);

function inReach(a: Animal, { x, z }: Vector3): boolean {
  const { root } = a.loco;
  return flat(x - root.x, z - root.z) < reachOf(a);
}

/** At the prey nearest to where the player looks, within `cone` rad. */
function pounce(a: Animal, Z: Zombie, { aimDir }: PossessInput, further: number, cone: number): boolean {
  const prey = frontOf(a, aimDir, reachOf(a) + further, cone, (c) => isPrey(c) && canPounce(a, c));
  if (prey) lungeAt(a, prey, Z, ZATK);
  return prey !== null;
}
