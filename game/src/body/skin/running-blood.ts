// running-blood.ts: the blood of a wound on the skin: how much there is, how far it has run down, how dry it is.

import type { Creature } from '../creature/creature';
import type { Wound } from '../creature/wounds';
import { xformDir, xformDirInv } from '../skeleton/transform';

/** ml on the skin, not yet washed off. */
export const onSkin = (w: Wound) => Math.max(0, w.lost - (w.washed ?? 0));

/** m that so many ml run down; further while they flow (0..1). */
export const runLength = (blood: number, flow: number) =>
  Math.min(0.5, 0.0045 * blood + (blood > 1 ? 0.02 : 0) + 0.05 * flow);

/** The outflow settles and the run of blood creeps on. True when the run has changed. */
export function bleedDown(w: Wound, dt: number): boolean {
  const before = w.flow ?? 0;
  const outflow = w.detached ? 0 : 1 - Math.exp(-Math.max(0, w.rate) / 1.2);
  const flow = before + (outflow - before) * Math.min(1, 2 * dt);
  w.flow = flow;

  const run = w.runL ?? 0;
  const target = runLength(onSkin(w), flow);
  w.runL = Math.min(target, run + dt * (0.012 + 0.07 * flow));
  return w.runL !== run;
}

const down = new Float32Array(3);

/** Blood runs down; what has run already turns slowly to a new down when the body falls over. */
export function turnRun({ rag, def }: Creature, w: Wound, dt: number): void {
  const o = 16 * w.bone;
  xformDirInv(rag.frames, o, 0, -1, 0, down, 0);
  xformDir(def.REST_FRAMES, o, down[0], down[1], down[2], down, 0);
  const share = w.drip ? 1 - Math.exp(-0.2 * dt) : 1;
  w.drip ??= new Float32Array(3);
  const { drip } = w;
  for (let k = 0; k < 3; k++) drip[k] += share * (down[k] - drip[k]);
  const length = Math.sqrt(drip[0] * drip[0] + drip[1] * drip[1] + drip[2] * drip[2]) || 1;
  for (let k = 0; k < 3; k++) drip[k] /= length;
}

const DRYING = 150; // s until blood is 63 % dry

/** 0..1, of blood that has not been fresh for so many seconds. */
export const dryness = (since: number) => 1 - Math.exp(-Math.max(0, since) / DRYING);
