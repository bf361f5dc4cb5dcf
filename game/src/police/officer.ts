// officer.ts: a police officer who comes as backup. Each frame he looks at the scene anew: he shoots whoever is about to
// kill, tases who runs, pulls people out of cars, and restrains whoever is down.

import { Vector3 } from 'three';
import { equipArmor } from '../body/armor/wear';
import { groundBetween, rootOf } from '../body/creature/points';
import { armed } from '../body/human/armed';
import type { Human } from '../body/human/human';
import type { Outfit } from '../body/human/outfit';
import { Detour } from '../body/mind/beside-body';
import type { Brain } from '../body/mind/brain';
import type { DoorState } from '../cars/doors/door-state';
import { clamp, FRACTION } from '../core/maths';
import { uniform } from '../core/random';
import { makeFighter } from '../factions/fighter';
import { onGuard, stand } from '../factions/goals';
import { isGun } from '../weapons/carried/gun-table';
import type { TaserShot } from '../weapons/taser/cartridge';
import { dropShot, hold, isInHands, isTaken, take, watch } from './drill';
import { bringOut, extract, letGoOf } from './extract';
import type { Pulling } from './pull-out';
import { secure } from './secure';
import { isDown, isSurrendered, lies } from './suspects';
import { cover, isStuck, tase } from './tase';

export const COP_OUTFIT: Outfit = { shirt: 0x1f2a44, pants: 0x1b2232, shoes: 0x111214 };

export type CopTask = 'gun' | 'taser' | 'cover' | 'secure' | 'extract' | 'idle';

/** What an officer knows of the job at hand. Seconds of world time. */
export class CopState {
  task: CopTask = 'idle';
  target: Human | null = null;
  jobT = FRACTION; // of hands at work
  swapT = FRACTION; // until the drawn weapon is ready
  sayT = FRACTION; // until he calls out again
  onDutyT = -1; // of his own time, when he last decided

  // Beside somebody who lies there
  at = false; // and works on him
  low = FRACTION; // 0 upright .. 1 on his knees
  side: 1 | -1 = 1; // of the body: 1 its left one
  readonly detour = new Detour(); // round that

  // The taser
  tz: TaserShot | null = null; // his cartridge in the world
  carts = 2; // left; nobody brings more
  zapT = FRACTION; // since he fired
  aimT = FRACTION; // on target; below 0 after a miss
  sndT = FRACTION; // of the discharge that sounds
  seeT = FRACTION; // until he looks again
  see = false;
  blocked = false; // a friend stands in the line
  holdT = FRACTION; // of covering somebody who is down
  reZap = FRACTION; // left of another discharge

  // Somebody in a car
  door: DoorState | null = null; // a motorbike has none
  tries = 0; // to open it
  pullT = FRACTION; // until the next
  pulls: Pulling | null = null; // has him by the arms

  cuffingS: Human | null = null; // who stands with his back to him

  /** `suspects`: whom the scene wants arrested, now. */
  constructor(readonly suspects: () => readonly Human[]) {}

  /** True: he has spent the frame, and no fight leads him. */
  drive(h: Human, b: Brain, dt: number, vmax: number): boolean {
    return copTick(h, this, b, dt, vmax);
  }
}

/** Makes somebody an officer: trained, so that wounds bleed and hurt him less. */
export function makeCop(h: Human, suspects: () => readonly Human[]): Human {
  makeFighter(h, 'police', 'glock', { morale: 3, skill: uniform(0.62, 0.92), committed: true });
  equipArmor(h, 'none', 'police');
  h.phys.bleedK = 0.55;
  h.phys.painK = 0.5;
  h.cop = new CopState(suspects);
  return h;
}

const KNEELS = 1.6; // 1/s
const RISES = 2.2; // 1/s

/** Each frame while he is on his feet, awake, and a fight is on. */
function copTick(h: Human, cop: CopState, b: Brain, dt: number, vmax: number): boolean {
  onGuard(h, b);
  cop.onDutyT = h.time;
  cop.swapT = Math.max(0, cop.swapT - dt);
  cop.at = false;
  const handled = decide(h, cop, b, dt, vmax);
  cop.low += clamp((cop.at ? 1 : 0) - cop.low, -RISES * dt, KNEELS * dt);
  if (cop.low > 0) h.loco.crouch = cop.low;
  if (cop.pulls && cop.task !== 'extract') letGoOf(cop);
  const { cuffingS: s } = cop;
  if (s && (cop.task !== 'secure' || cop.target !== s)) {
    if (s.cuffing === h.loco.root) s.cuffing = null; // told to turn round, and left there
    cop.cuffingS = null;
  }
  return handled;
}

// ---- whom first

const GIVES_UP = 80; // m to a runner

interface Found {
  s: Human | null;
  d: number; // m
}

/** The nearest of each kind. One record for all officers. */
const scene: Record<'threat' | 'seated' | 'runner' | 'downed', Found> = {
  threat: { s: null, d: 0 },
  seated: { s: null, d: 0 },
  runner: { s: null, d: 0 },
  downed: { s: null, d: 0 },
};
const KINDS = Object.values(scene);

function decide(h: Human, cop: CopState, b: Brain, dt: number, vmax: number): boolean {
  lookRound(h, cop);
  const { threat, runner, downed, seated } = scene;
  if (threat.s) return faceThreat(h, cop, threat.s);
  if (cop.pulls) {
    bringOut(h, cop, cop.pulls, dt);
    return true;
  }
  if (cop.tz && !h.game.taser.groups.includes(cop.tz)) cop.tz = null;
  const { target } = cop;
  if (cop.tz && target && isThere(target) && isStuck(cop.tz, target) && (lies(target) || cop.reZap > 0)) {
    cover(h, cop, target, dt);
  } else if (runner.s && runner.d < GIVES_UP) tase(h, cop, b, runner.s, runner.d, dt, vmax);
  else {
    dropShot(h, cop);
    if (downed.s) secure(h, cop, b, downed.s, dt, vmax);
    else if (seated.s) extract(h, cop, b, seated.s, dt, vmax);
    else standBy(h, cop, b, vmax);
  }
  return true;
}

const isThere = (s: Human): boolean => !s.cuffed && s.game.creatures.includes(s);

function lookRound(h: Human, cop: CopState): void {
  for (const found of KINDS) found.s = null;
  for (const s of cop.suspects()) {
    if (!isThere(s)) continue;
    const kind = kindOf(h, s);
    if (!kind) continue;
    const d = groundBetween(h, s);
    const found = scene[kind];
    if (found.s && d - lead(cop, s) >= found.d - lead(cop, found.s)) continue;
    found.s = s;
    found.d = d;
  }
}

const STAYS = 1; // m

/** m that somebody else must be nearer: between two who lie side by side he would begin anew in every frame. */
const lead = ({ target }: CopState, s: Human): number => (s === target ? STAYS : 0);

/** Null for whom somebody else sees to. */
function kindOf(h: Human, s: Human): keyof typeof scene | null {
  if (isLethal(s)) return 'threat';
  if (isInCar(s)) return isInHands(h, s) || isTaken(h, s, 'extract') ? null : 'seated';
  if (!lies(s) && !isSurrendered(s)) return s.phys.conscious > 0.5 ? 'runner' : null;
  const dragged = h.game.drag?.grab?.h === s; // by the player, through the air for all he knows
  return dragged || isInHands(h, s) || isTaken(h, s, 'secure') || isTaken(h, s, 'extract') ? null : 'downed';
}

/** Or on a motorbike. Whoever died in the seat is still in it. */
const isInCar = ({ ride }: Human): boolean => !!ride && !ride.car.spec.bus;

const isLethal = (s: Human): boolean => {
  const kind = s.wpn?.kind ?? '';
  return (isGun(kind) || kind === 'knife' || kind === 'bat') && armed(s) && !isDown(s) && !isSurrendered(s);
};

// ---- with the pistol

const at = new Vector3();

/** Once it is ready the officer fights like everybody else. */
function faceThreat(h: Human, cop: CopState, threat: Human): boolean {
  dropShot(h, cop);
  take(cop, 'gun', threat);
  threat.team ??= 'sus'; // or nobody would fight him
  if (hold(h, cop, 'glock') || h.wpn?.kind !== 'glock' || h.wpn.dropped) return false;
  watch(h, rootOf(threat, at));
  return true;
}

const ROOM = 1.1; // m from who lies there

/** Out of reach of those who can still kick. */
function stepBack(h: Human, s: Human | undefined): void {
  stand(h);
  if (!s || !lies(s) || groundBetween(h, s) > ROOM) return;
  rootOf(s, at).sub(h.loco.root).setY(0).normalize();
  h.want.copy(at).multiplyScalar(-0.9);
}

const NEAR = 8; // m to the player

function standBy(h: Human, cop: CopState, b: Brain, vmax: number): void {
  take(cop, 'idle', null);
  hold(h, cop, 'glock');
  const { root, heading } = h.loco;
  const suspects = cop.suspects();
  let watched = suspects[0];
  for (const s of suspects) {
    if (s.cuffed) continue;
    watched = s;
    break;
  }
  const { position } = h.game.player;
  const far = Math.hypot(position.x - root.x, position.z - root.z) > NEAR;
  if (far) b._steer(at.copy(position), Math.min(vmax, 2.6), 4.5);
  else stepBack(h, watched);
  if (watched) rootOf(watched, at);
  else at.set(root.x + 3 * Math.sin(heading), 0, root.z + 3 * Math.cos(heading));
  at.y = root.y + 1.2;
  watch(h, at);
}
