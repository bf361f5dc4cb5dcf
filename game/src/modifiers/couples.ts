// couples.ts: a man and a woman who walk hand in hand. One leads and does as people do; the other stays at the leader's
// right, runs along, and stays with who has fallen.

import { MathUtils, Vector3 } from 'three';
import { chestOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import { isLiveZombie } from '../body/human/states';
import { inTeamFight } from '../body/mind/fights';
import { P } from '../body/skeleton/particles';
import { flat, smoothstep } from '../core/maths';
import type { Game } from '../game';
import { isOrdinary } from './dressing-up';

/** All distances grow with the taller one's size. */
export interface Couple {
  readonly a: Human; // leads
  readonly b: Human; // came for the other's sake
}

const BESIDE = 0.6; // m at which a partner appears
const ROOM = 0.3; // m
const PLACE = 0.46; // m to the leader's right
const LOSES = 25; // m
const HOLDS = 2; // m at which their hands find each other
const WAITS = { from: 0.3, to: 0.9 }; // m that the other is from there, for whom the leader slows down
const PACE = { together: 3.6, waiting: 2.4 }; // m/s, of the leader
const ARRIVED = 0.12; // m
const HAND = { up: 0.9, ahead: 0.12 }; // m; higher than it shall be, since the arm is heavy

/** In which one goes where the other goes. */
const GOING: ReadonlySet<string> = new Set([
  ...['calm', 'alert', 'flee', 'recover', 'hide', 'cower', 'surrender', 'limp'],
]);
const SHARED: ReadonlySet<string> = new Set(['calm', 'alert', 'flee']);
const DOWN: ReadonlySet<string> = new Set(['fallen', 'crawl', 'unconscious']);

const sizeOf = ({ def }: Human): number => def.scale ?? 1;
const sizeOfBoth = ({ a, b }: Couple): number => Math.max(sizeOf(a), sizeOf(b));
const apart = ({ a, b }: Couple): number =>
  flat(a.loco.root.x - b.loco.root.x, a.loco.root.z - b.loco.root.z);

export class Couples {
  private readonly pairs: Couple[] = [];

  constructor(private readonly game: Game) {}

  /** Returns who has come for the sake of `a`. Nobody comes where there is no room, or to who is busy. */
  pairUp(a: Human): Human | null {
    const { game } = this;
    const { couple, _pairKid, menu, ride, alive, loco } = a;
    const busy = couple || _pairKid || menu || ride || !alive || loco.mode !== 'stand';
    if (busy || !isOrdinary(a) || game.scenario?.begun) return null;
    const spot = freeSpot(a);
    if (!spot) return null;
    const isWoman = a.yoxiData?.sex === 1;
    const y = game.world.groundAt(spot.x, spot.z, loco.root.y + 0.5);
    const b = game.spawn(spot.x, spot.z, loco.heading, y, isWoman ? null : { female: true });
    b._pairKid = true;
    b.stayPut = a.stayPut;
    a.couple = b.couple = { a, b };
    this.pairs.push(a.couple);
    return b;
  }

  /** All stay, as ordinary people. */
  part(): void {
    for (const { a, b } of this.pairs) a.couple = b.couple = null;
    this.pairs.length = 0;
  }

  /** Who was taken away alive takes the partner along: a street that renews its people would fill up. */
  dropBroken(): void {
    const { creatures } = this.game;
    for (let i = this.pairs.length - 1; i >= 0; i--) {
      const { a, b } = this.pairs[i];
      const [hasA, hasB] = [creatures.includes(a), creatures.includes(b)];
      if (hasA && hasB) continue;
      a.couple = b.couple = null;
      this.pairs.splice(i, 1);
      if (hasB && a.alive) this.game.remove(b);
    }
  }
}

function freeSpot({ loco: { root, heading }, game, def }: Human): { x: number; z: number } | null {
  const aside = BESIDE * (def.scale ?? 1);
  for (const side of [aside, -aside]) {
    const x = root.x - Math.cos(heading) * side;
    const z = root.z + Math.sin(heading) * side;
    if (!game.world.blocked(x, z, ROOM)) return { x, z };
  }
  return null;
}

// ---- side by side

const goal = new Vector3();

/** True when `h` went where the other leads. */
export function followPartner(h: Human): boolean {
  const { couple, brain, loco, state } = h;
  if (!couple || couple.a === h || inTeamFight(h)) return false;
  const { a } = couple;
  if (!a.alive || loco.mode !== 'stand' || isLiveZombie(a) || isLiveZombie(h) || !GOING.has(state))
    return false;
  if (DOWN.has(a.state)) {
    stayWith(h, a, sizeOfBoth(couple));
    return true;
  }
  if (!GOING.has(a.state) || apart(couple) > LOSES * sizeOfBoth(couple)) return false;
  walkBeside(h, a, sizeOfBoth(couple));
  loco.panic = a.loco.panic;
  if (state !== a.state && SHARED.has(a.state)) h.setState(a.state);
  brain.fear = a.brain.fear;
  return true;
}

function stayWith(h: Human, a: Human, size: number): void {
  const { brain, loco } = h;
  chestOf(a, goal);
  loco.look.copy(goal);
  loco.lookActive = true;
  const { x, z } = goal;
  if (!brain._steer(goal.setY(loco.root.y), 3, 0.75 * size)) return;
  loco.crouch = 0.6;
  h.face = Math.atan2(x - loco.root.x, z - loco.root.z);
}

// Who walks to a point slows down before it: to 0.6 m/s and 1.5 more for each metre that is left
const SLOWEST = 0.6;
const EASES = 1.5;
const RUNS = 2; // m/s, which the leader wants
const TURNS_ALONG = 0.6; // m: so far it goes without turning away, when the leader only turns round

const place = new Vector3();
const pace = new Vector3();

/**
 * So the goal lies ahead of the place by as much as the pace needs. Beside somebody who starts to run there is no time to
 * see how fast: it is the wish that counts, and what is left of the way counts twice.
 */
function walkBeside(h: Human, a: Human, size: number): void {
  const { brain, loco } = h;
  const { heading } = a.loco;
  const lag = toPlace(h, a, size);
  const runs = flat(a.want.x, a.want.z) > RUNS;
  pace.copy(runs ? a.want : a.loco.vel).clampLength(0, PACE.together * size);
  const speed = flat(pace.x, pace.z);
  goal.copy(place);
  if (runs) goal.add(place.sub(loco.root).setY(0));
  if (speed > SLOWEST) goal.addScaledVector(pace, (speed - SLOWEST) / EASES / speed);
  const there = brain._steer(goal, Math.max(1.3, 1.2 * speed + 1.6 * lag), ARRIVED);
  const turnsAlong = lag < TURNS_ALONG && speed < SLOWEST;
  if (there || turnsAlong) h.face = heading;
  h.faceLock = turnsAlong;
  loco.crouch = a.loco.crouch;
}

/** Writes `place`, beside the leader. Returns how far away it is, m. */
function toPlace({ loco }: Human, { loco: { root, heading } }: Human, size: number): number {
  const aside = PLACE * size;
  place.set(root.x - Math.cos(heading) * aside, root.y, root.z + Math.sin(heading) * aside);
  return flat(place.x - loco.root.x, place.z - loco.root.z);
}

// ---- hand in hand

const hand = new Vector3();
const FINDS = 0.15; // m: so far each reaches for where the other's hand has got to. Any more, and both arms tremble.

/** After the minds, which may have wanted something else of the arms. */
export function holdHands(h: Human): void {
  const { couple, loco, want } = h;
  if (!couple) return;
  const { a, b } = couple;
  if (!holds(a) || !holds(b)) return;
  const size = sizeOfBoth(couple);
  const d = apart(couple);
  if (h === a) {
    const lags = smoothstep(WAITS.from, WAITS.to, toPlace(b, a, size) / size);
    const most = size * MathUtils.lerp(PACE.together, PACE.waiting, lags);
    const speed = flat(want.x, want.z);
    if (speed > most) want.multiplyScalar(most / speed);
  }
  if (d >= HOLDS * size) return;
  const side = h === a ? 1 : 0;
  const own = sizeOf(h);
  const { root, heading } = loco;
  const right = 3 * P.SHO_R;
  const left = 3 * P.SHO_L;
  hand.set((a.rag.x[right] + b.rag.x[left]) / 2, 0, (a.rag.x[right + 2] + b.rag.x[left + 2]) / 2);
  hand.x += HAND.ahead * own * Math.sin(heading);
  hand.z += HAND.ahead * own * Math.cos(heading);
  hand.y = root.y + HAND.up * own;
  hand.add(toOther(h, h === a ? b : a, side).clampLength(0, FINDS * own));
  loco.armMode[side] = 'hold';
  loco.armTarget[side].copy(hand.sub(root).divideScalar(own)).add(root); // poses are made for one size
}

const gap = new Vector3();
const fingers = new Vector3();

/** From the hand on that side of `h` to the one that it holds. */
function toOther(h: Human, other: Human, side: number): Vector3 {
  gap.fromArray(other.rag.x, 3 * (side === 1 ? P.HAND_L : P.HAND_R));
  return gap.sub(fingers.fromArray(h.rag.x, 3 * (side === 1 ? P.HAND_R : P.HAND_L)));
}

/** Fists are for others. */
const holds = (h: Human): boolean =>
  h.alive && h.loco.mode === 'stand' && !isLiveZombie(h) && !inTeamFight(h);
