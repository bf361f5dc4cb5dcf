// stance.ts: close in: circling, rushing in with a few blows, backing off, dodging.

import { Vector3 } from 'three';
import { groundBetween } from '../body/creature/points';
import type { Human } from '../body/human/human';
import { offFeet } from '../body/human/states';
import type { Brain } from '../body/mind/brain';
import { clamp } from '../core/maths';
import { chance, uniform } from '../core/random';
import type { ArmKind } from '../weapons/carried/record';
import { startSwing } from './blades';
import { incoming, isPunching, throwPunch } from './boxing';
import type { Fighter, Foe } from './fighter';
import { nearestEnemy } from './foes';
import { bothArms } from './goals';
import { isLow } from './targets';

const SECOND = 5; // m within which another enemy matters
const FASTEST = 3.2; // m/s
const ROOM = 1.2; // m to the side that circling needs

const aside = new Vector3(); // to the right of the way to the foe

/** What all acts of one frame go by. */
interface Moment {
  h: Human;
  F: Fighter;
  foe: Foe;
  u: Vector3; // to the foe
  d: number; // m
  fresh: number; // 0..1
  kind: ArmKind;
  reach: number; // m
  range: number; // m
}

/** `u`: unit direction to the foe on the ground, d m away. */
export function closeIn(
  h: Human,
  b: Brain,
  F: Fighter,
  foe: Foe,
  u: Vector3,
  d: number,
  kind: ArmKind,
  dt: number,
  vmax: number,
): void {
  const { loco, want } = h;
  const bat = kind === 'bat';
  aside.set(-u.z, 0, u.x);
  bothArms(h, bat ? 'bat' : 'fight');
  loco.leadArm = kind === 'knife' ? 0 : F.lead;
  h.face = Math.atan2(u.x, u.z);
  h.faceLock = true;
  loco.crouch = 0.1 + 0.06 * F.skill;
  loco.leanF += 0.05;
  F.guardT -= dt;
  loco.guard = F.guardT > 0 ? 1 : 0.35;
  chooseSide(h, b, F, foe, dt);
  F.cd -= dt;
  F.actT -= dt;
  const fresh = Math.min(1, 2.2 * b.stamina);
  ACTS[F.act]({ h, F, foe, u, d, fresh, kind, reach: bat ? 1.25 : 0.95, range: F.range + (bat ? 0.3 : 0) });
  keepApart(h, foe, offFeet(foe) ? 0 : bat ? SWING_ROOM : CLINCH);
  keepOffWalls(h, b, F);
  want.clampLength(0, Math.min(vmax, FASTEST));
}

function chooseSide(h: Human, b: Brain, F: Fighter, foe: Foe, dt: number): void {
  F.strafeT -= dt;
  if (F.strafeT <= 0) {
    F.strafeT = uniform(1, 3);
    if (chance(0.35)) F.strafe = -F.strafe;
  }
  const { root } = h.loco;
  const free = (s: number): boolean => b._obstacle(root.x, root.z, aside.x * s, aside.z * s, ROOM) >= ROOM;
  if (!free(F.strafe)) {
    if (free(-F.strafe)) F.strafe = -F.strafe; // in a corridor it would turn round in every frame
    return;
  }
  const second = nearestEnemy(h, false, foe);
  if (!second || groundBetween(h, second) > SECOND) return;
  const o = 3 * second.def.ROOT;
  const there = (second.rag.x[o] - root.x) * aside.x + (second.rag.x[o + 2] - root.z) * aside.z;
  if (there * F.strafe > 0) F.strafe = -F.strafe; // not into the arms of another
}

const SWEET = 1.1; // m at which a bat meets with its far half
const BRAKES = 2.5; // m/s2, less than a body can, or its swing would begin too near

const ACTS: Record<Fighter['act'], (m: Moment) => void> = {
  in({ h, F, foe, u, d, kind, reach }) {
    const { want, loco, wpn } = h;
    const bat = kind === 'bat';
    const rush = 2.2 + 0.9 * F.aggr;
    want.copy(u).multiplyScalar(bat ? Math.min(rush, Math.sqrt(2 * BRAKES * Math.max(0, d - SWEET))) : rush);
    loco.leanF += 0.14;
    if (bat && wpn && wpn.swing >= 0) return;
    if (isPunching(F)) {
      want.multiplyScalar(d < 0.7 ? 0 : 0.4);
      return;
    }
    if (d <= reach && F.combo > 0) {
      strike(h, F, foe, kind);
      F.combo--;
    } else if (d <= reach) backOff(F, uniform(0.3, 0.55));
    else if (F.actT <= 0) backOff(F, 0.35);
  },
  out({ h, F, u, fresh }) {
    h.want.copy(u).multiplyScalar(-1.7);
    if (F.actT > 0) return;
    F.act = 'circle';
    F.cd = (uniform(0.5, 2.1) * (1.5 - F.aggr)) / Math.max(0.35, fresh);
  },
  dodge({ h, F, u }) {
    const { want, loco } = h;
    const s = F.dodgeDir;
    want
      .copy(u)
      .multiplyScalar(s === 0 ? -2.4 : -0.96)
      .addScaledVector(aside, 2.2 * s);
    loco.leanF += s === 0 ? -0.3 : -0.08;
    loco.leanS -= 0.28 * s; // the head goes first, out of the blow's way
    if (s !== 0) loco.crouch += 0.12;
    if (F.actT > 0) return;
    F.act = 'circle';
    F.cd = Math.min(F.cd, uniform(0.25, 0.65)); // strikes back
  },
  circle({ h, F, u, d, fresh, kind, range }) {
    h.want
      .copy(aside)
      .multiplyScalar(F.strafe * (0.55 + 0.35 * F.skill))
      .addScaledVector(u, 1.6 * (d - range))
      .clampLength(0, 1.6);
    if (F.cd > 0 || h.brain.stamina <= 0.12) return;
    F.act = 'in';
    F.actT = 1.3;
    const more = kind === 'bat' ? (chance(0.4 * F.aggr) ? 1 : 0) : Math.random() * (1 + 2.2 * F.aggr) * fresh;
    F.combo = 1 + Math.floor(clamp(more, 0, 3));
  },
};

function backOff(F: Fighter, t: number): void {
  F.act = 'out';
  F.actT = t;
}

/** The last blow of a series is the leading hand's. */
export function strike(h: Human, F: Fighter, foe: Foe, kind: ArmKind): void {
  if (kind === 'bat') {
    startSwing(h, isLow(foe));
    incoming(foe, h);
  } else if (kind === 'knife') {
    const stabs = chance(0.8);
    throwPunch(h, F, stabs ? 1 : 0, foe, stabs ? 'stab' : 'jab');
  } else {
    const leads = F.combo % 2 === 1;
    throwPunch(h, F, leads === (F.lead === 0) ? 0 : 1, foe, leads ? 'jab' : 'cross');
  }
}

const ELBOWS = 0.8; // m between two who fight side by side
const CLINCH = 0.7; // m between two who strike each other
const SWING_ROOM = 1; // m that a bat needs
const GIVES_WAY = 5; // m/s for each m too near

/** Who walks into others loses his balance. `clinch`: m that it keeps from its foe; nothing from whom that one holds. */
export function keepApart({ want, loco: { root }, game, rag }: Human, foe: Foe, clinch: number): void {
  for (const o of game.creatures) {
    if (o.rag === rag || o.grabbedBy === foe) continue;
    const dx = o.rag.x[3 * o.def.ROOT] - root.x;
    const dz = o.rag.x[3 * o.def.ROOT + 2] - root.z;
    const r = Math.hypot(dx, dz);
    const near = (o === foe ? clinch : ELBOWS) - r;
    if (near <= 0 || r === 0) continue;
    const toward = Math.max(0, (want.x * dx + want.z * dz) / r);
    const back = (toward + GIVES_WAY * near) / r;
    want.x -= back * dx;
    want.z -= back * dz;
  }
}

function keepOffWalls(h: Human, b: Brain, F: Fighter): void {
  const { want, loco } = h;
  const v = want.length();
  if (F.act === 'in' || v < 0.1) return;
  if (b._obstacle(loco.root.x, loco.root.z, want.x / v, want.z / v, 0.55) >= 0.55) return;
  F.strafe = -F.strafe;
  want.copy(aside).multiplyScalar(0.6 * F.strafe);
}
