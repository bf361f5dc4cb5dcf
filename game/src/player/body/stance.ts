// stance.ts: how the player's body stands, walks, crouches, looks down and kicks: the places of its particles in the world,
// worked out anew each frame from what the player does. The arms come afterwards.

import { Vector3 } from 'three';
import type { BodyDef } from '../../body/shape/body-def';
import { LONG, P } from '../../body/skeleton/particles';
import { clamp, clamp01, smooth, smoothstep } from '../../core/maths';
import type { Game } from '../../game';
import type { Melee } from '../../weapons/melee/melee';
import type { Player } from '../player';
import { eyeOver } from '../view';
import { ik2 } from './arms';

const UPPER = [
  ...[P.PELVIS, P.SPINE, P.CHEST, P.NECK, P.SHO_L, P.SHO_R, P.HEAD, P.FACE, P.ELB_L, P.ELB_R],
  ...[P.WRI_L, P.WRI_R, P.HAND_L, P.HAND_R, P.HUM_L, P.HUM_R, P.FA_L, P.FA_R],
];
const LEGS = [
  {
    side: 1,
    hip: P.HIP_L,
    knee: P.KNEE_L,
    ankle: P.ANK_L,
    heel: P.HEEL_L,
    toe: P.TOE_L,
    thigh: LONG.FEMUR_L,
  },
  {
    side: -1,
    hip: P.HIP_R,
    knee: P.KNEE_R,
    ankle: P.ANK_R,
    heel: P.HEEL_R,
    toe: P.TOE_R,
    thigh: LONG.FEMUR_R,
  },
] as const;
/** m that the body gives way to a look down at it, or its chest would hide its feet. */
const BACK = 0.13;
const KNEES_AHEAD = new Vector3(0, 0.15, 1);

/** Where the body's own frame lies in the world: facing +Z, +X to its left. */
export interface Placement {
  x: number;
  y: number;
  z: number;
  cos: number;
  sin: number;
  back: number; // m of the body that stands behind the eye
  air: number; // 0..1, eased: each stair down is a short fall
}

export const nowhere = (): Placement => ({ x: 0, y: 0, z: 0, cos: 1, sin: 0, back: 0, air: 0 });

/** What a foot does that kicks. */
const kick = { out: 0, chamber: 0 };
const ankle = new Vector3();
const hip = new Vector3();
const knee = new Vector3();
const chamber = new Vector3();
const normal = new Vector3();

export function poseBody(
  game: Game,
  x: Float32Array,
  def: BodyDef,
  s: number,
  at: Placement,
  dt: number,
): void {
  const { player } = game;
  x.set(def.REST);
  const leg = def.LONG_LEN[LONG.FEMUR_L] + def.LONG_LEN[LONG.TIBIA_L];
  const drop = clamp(def.REST[3 * P.FACE + 1] + 0.03 * s - eyeOver(player), 0, 0.62 * leg);
  const lookDown = Math.max(0, -player.pitch);
  readKick(game.melee);
  bend(x, def, 0.35 * player.crouch - 0.18 * Math.max(kick.out, 0.6 * kick.chamber), drop);
  x[3 * P.HIP_L + 1] -= drop;
  x[3 * P.HIP_R + 1] -= drop;

  place(player, at, x[3 * P.FACE + 2] + s * (0.04 + BACK * smoothstep(0.5, 1.3, lookDown)));
  if (lookDown > 0) bend(x, def, Math.min(0.15, 0.22 * lookDown), 0);
  at.air += ((player.onGround ? 0 : 1) - at.air) * (1 - Math.exp(-10 * dt));
  poseLegs(game, x, def, s, at, leg);
  leanAside(x, player, def);
  for (const { prox, mid, dist } of def.LONG_BONES) {
    for (let k = 0; k < 3; k++) x[3 * mid + k] = (x[3 * prox + k] + x[3 * dist + k]) / 2;
  }
  for (let i = 0; i < def.NP; i++) toWorld(x, 3 * i, at);
}

/** Tips the upper body forward about the hips, and lowers it. */
function bend(x: Float32Array, { REST }: BodyDef, lean: number, dy: number): void {
  const y0 = REST[3 * P.HIP_L + 1];
  const z0 = REST[3 * P.HIP_L + 2];
  const [c, s] = [Math.cos(lean), Math.sin(lean)];
  for (const i of UPPER) {
    const y = x[3 * i + 1] - y0;
    const z = x[3 * i + 2] - z0;
    x[3 * i + 1] = y0 + y * c - z * s - dy;
    x[3 * i + 2] = z0 + y * s + z * c;
  }
}

function place(player: Player, at: Placement, back: number): void {
  const heading = player.yaw + Math.PI;
  at.cos = Math.cos(heading);
  at.sin = Math.sin(heading);
  at.x = player.position.x;
  at.y = player._eyeY ?? player.position.y;
  at.z = player.position.z;
  at.back = back;
}

function toWorld(x: Float32Array, o: number, { x: ox, y: oy, z: oz, cos, sin, back }: Placement): void {
  const bx = x[o];
  const bz = x[o + 2] - back;
  x[o] = ox + bx * cos + bz * sin;
  x[o + 1] += oy;
  x[o + 2] = oz - bx * sin + bz * cos;
}

/** The trunk goes along with an eye that leans out, from the hips up. */
function leanAside(x: Float32Array, { _lean }: Player, { REST }: BodyDef): void {
  if (_lean === 0) return;
  const low = REST[3 * P.HIP_L + 1];
  const high = REST[3 * P.FACE + 1];
  for (const i of UPPER) {
    const share = clamp01((REST[3 * i + 1] - low) / (high - low));
    const arm = i >= P.ELB_L ? REST[3 * P.SHO_L + 1] : 0; // arms hang from the shoulder
    x[3 * i] -= _lean * (arm ? clamp01((arm - low) / (high - low)) : share);
  }
}

const ease = (u: number) => smooth(clamp01(u));

function readKick(melee: Melee | undefined): void {
  kick.out = kick.chamber = 0;
  if (melee?.kind !== 'fists') return;
  const { t, move, style, chargeT, chargeBtn } = melee;
  if (style === 'kick' && t >= 0) {
    const swing = t / move.hit;
    const back = (t - move.hit) / Math.max(0.001, move.total - move.hit);
    kick.out = swing < 1 ? ease(swing) : 1 - ease(back);
    kick.chamber = swing < 1 ? 1 - 0.5 * ease(swing) : 0.5 * (1 - ease(back));
  } else if (chargeT >= 0 && chargeBtn === 2) kick.chamber = ease(chargeT / 0.25);
}

function poseLegs(game: Game, x: Float32Array, def: BodyDef, s: number, at: Placement, leg: number): void {
  const { velocity, bobT } = game.player;
  const { REST, LONG_LEN } = def;
  const lx = velocity.x * at.cos - velocity.z * at.sin;
  const lz = velocity.x * at.sin + velocity.z * at.cos;
  const speed = Math.sqrt(lx * lx + lz * lz);
  const walk = clamp01(speed / 1.2) * (1 - at.air);
  const stride = Math.min(0.34, 0.08 + 0.05 * speed) * s * walk;
  const lift = Math.min(0.13, 0.03 + 0.018 * speed) * s * walk;
  const dx = speed > 0.001 ? lx / speed : 0;
  const dz = speed > 0.001 ? lz / speed : 1;
  for (const { side, hip: h, knee: k, ankle: a, heel, toe, thigh } of LEGS) {
    const st = side * Math.sin(bobT);
    const ct = side * Math.cos(bobT);
    ankle.set(
      REST[3 * a] + dx * stride * st,
      REST[3 * a + 1] + lift * Math.max(0, ct) + 0.16 * s * at.air,
      REST[3 * a + 2] + dz * stride * st,
    );
    hip.fromArray(x, 3 * h);
    const kicks = side < 0 && (kick.out > 0 || kick.chamber > 0);
    if (kicks) kickAhead(game, leg, at);
    ik2(hip, ankle, LONG_LEN[thigh], LONG_LEN[thigh + 2], KNEES_AHEAD, knee);
    knee.toArray(x, 3 * k);
    ankle.toArray(x, 3 * a);
    const raised = kicks ? -0.9 * kick.out : 0;
    const [c, sn] = [Math.cos(raised), Math.sin(raised)];
    for (const end of [heel, toe]) {
      const y = REST[3 * end + 1] - REST[3 * a + 1];
      const z = REST[3 * end + 2] - REST[3 * a + 2];
      x[3 * end] = ankle.x + REST[3 * end] - REST[3 * a];
      x[3 * end + 1] = ankle.y + y * c - z * sn;
      x[3 * end + 2] = ankle.z + y * sn + z * c;
    }
  }
}

const GAP = 0.12; // m that the foot stays short of a wall

/** Moves `ankle` toward the drawn-up foot, then out ahead as far as there is room. */
function kickAhead({ world }: Game, leg: number, at: Placement): void {
  ankle.lerp(chamber.set(0.7 * hip.x, hip.y - 0.42 * leg, hip.z + 0.3 * leg), kick.chamber);
  const far = 0.9 * leg;
  const z = hip.z - at.back;
  const wall = world.raycast(
    at.x + hip.x * at.cos + z * at.sin,
    at.y + hip.y - 0.25 * leg,
    at.z - hip.x * at.sin + z * at.cos,
    at.sin,
    0,
    at.cos,
    far + GAP,
    normal,
  );
  const reach = Math.min(far, Math.max(0.25 * leg, wall - GAP));
  ankle.lerp(chamber.set(0.5 * hip.x, hip.y - 0.32 * leg, hip.z + reach), kick.out);
}
