// thrown.ts: how the hand carries, raises and throws things, and how it chops with the axe.

import { clamp01, smooth } from '../../core/maths';
import type { Player } from '../../player/player';
import { dryness } from '../melee/blade-look';
import type { Knife } from '../melee/knife';
import type { ThrowableModel } from '../thrown/models/throwable-model';
import { sloshFuel } from './slosh';
import type { ToolModels } from './tool-models';

interface Pose {
  x: number; // m
  y: number;
  z: number;
  rx: number; // rad
  ry: number;
  rz: number;
}

const REST: Pose = { x: 0.2, y: -0.2, z: -0.42, rx: 0.2, ry: 0.4, rz: -0.1 };
const REST_OF: Readonly<Record<string, Pose>> = {
  molotov: { x: 0.17, y: -0.1, z: -0.4, rx: 0.1, ry: 0.9, rz: 0.28 },
  axe: { x: 0.2, y: -0.1, z: -0.42, rx: 0.35, ry: 0.15, rz: -0.25 },
};

/**
 * In the order in which add takes its offsets after the weight: x, y, z, rx, ry, rz.
 */
const OVER_SHOULDER = [0.07, 0.15, 0.2, 1.35, 0.1, -0.2] as const;

/**
 * One pose for all calls: poseThrown starts it anew from the rest pose, add, chop and throwIt
 * change it, and only then does it go to the model.
 */
const pose: Pose = { x: 0, y: 0, z: 0, rx: 0, ry: 0, rz: 0 };

const ease = (u: number) => smooth(clamp01(u));

function add(k: number, x: number, y: number, z: number, rx = 0, ry = 0, rz = 0): void {
  pose.x += k * x;
  pose.y += k * y;
  pose.z += k * z;
  pose.rx += k * rx;
  pose.ry += k * ry;
  pose.rz += k * rz;
}

export function poseThrown(
  tools: ToolModels,
  model: ThrowableModel,
  dt: number,
  player: Player,
  holding: boolean,
  axe: Knife,
): void {
  // Comes before the new pose is set, so it reads the model's position as the last call left it.
  if (tools.held === 'molotov') sloshFuel(tools, model, player, dt);
  const rate = holding ? 7 : 12; // 1/s
  // The exponential makes the pace independent of the frame rate: 0.1 s of holding covers half the
  // way, however many frames that takes.
  tools.holdB += ((holding ? 1 : 0) - tools.holdB) * (1 - Math.exp(-rate * dt));
  const raised = ease(tools.holdB);

  Object.assign(pose, REST_OF[tools.held] ?? REST);
  pose.y -= tools.lowered(tools.show.grenade);
  if (tools.held === 'axe') {
    add(raised, ...OVER_SHOULDER);
    if (model.blood) {
      model.blood.uBlood.value = axe.blood;
      model.blood.uDry.value = dryness(axe.bloodAge);
    }
    if (axe.busy) chop(axe);
  } else add(raised, 0, 0.05, 0.04, -0.25);
  if (tools.throwT >= 0) throwIt(tools);

  const { x, y, z, rx, ry, rz } = pose;
  model.position.set(x + tools.sway.x, y + tools.sway.y, z);
  model.rotation.set(rx, ry, rz);
  if (model.ring) model.ring.visible = !holding && tools.throwT < 0;
}

/** Lifted with the head back, then down along the diagonal on which the edge cuts, the edge first. */
function chop({ t, side, SL: { hit0, hit1, total } }: Knife): void {
  const up = side > 0 ? [0.06, 0.13, 0.1, 1, -0.45] : [-0.26, 0.13, 0.1, 1, 0.45];
  const down = side > 0 ? [-0.3, -0.2, -0.12, -1.25, 0.55] : [0.08, -0.2, -0.12, -1.25, -0.55];
  let [ku, kd] = [0, 0];
  if (t < hit0) ku = ease(t / hit0);
  else if (t < hit1) {
    kd = ease((t - hit0) / (hit1 - hit0));
    ku = 1 - kd;
  } else kd = 1 - ease((t - hit1) / (total - hit1));
  add(ku, up[0], up[1], up[2], up[3], 0, up[4]);
  add(kd, down[0], down[1], down[2], down[3], 0.7 * side, down[4]); // the edge turns into its way
}

const THROW = { total: 0.55, gone: 0.19, low: 0.35 }; // s, s, m
const AXE_THROW = { total: 0.6, gone: 0.144, low: 0.4 };

/**
 * ToolModels times the release by the same numbers, so the thrown thing shows up in the world just
 * when throwIt drops the hand.
 */
export const throwTimes = (held: string) => (held === 'axe' ? AXE_THROW : THROW);

/** The hand swings forward with it and lets go; the next one comes up from below. */
function throwIt({ held, throwT, windAt, under }: ToolModels): void {
  const { total, gone, low } = throwTimes(held);
  const axe = held === 'axe';
  if (throwT >= gone) {
    // From 0 at the release to 1 at the end. Without the axe, 0.37 s into a throw it is 0.5, and
    // the hand hangs 0.175 m low.
    const up = (throwT - gone) / (total - gone);
    pose.y -= low * (1 - (axe ? ease(up) : up));
  } else if (axe) {
    const v = ease(throwT / gone);
    // throwAnim has set holdB to 0, so the raise is carried on from windAt; at v = 0 it counts in
    // full, and the axe starts from where it was held.
    add(windAt * (1 - v), ...OVER_SHOULDER);
    add(v, -0.16, 0.04, -0.2, -1.5);
  } else {
    // Measured against total, though this branch ends at gone: t gets to about 0.35, and the hand
    // some 0.28 m forward.
    const t = throwT / total;
    add(t, 0, under ? -0.2 : 0.25, -0.8, -2);
  }
}
