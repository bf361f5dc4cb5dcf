// paint.ts: gives a motorbike another colour: its tank, covers and fenders. The rest keeps its own.

import { type BufferGeometry, Color } from 'three';
import { smooth } from '../../core/maths';
import type { Moto } from './moto';

const TIME = 0.45; // s of a fade

export interface Fade {
  readonly from: Color;
  readonly to: Color;
  t: number; // 0..1
}

const now = new Color();

const shown = ({ from, to, t }: Fade): Color => now.lerpColors(from, to, smooth(t));

export function paint(m: Moto, hex: number, runs: boolean): void {
  const before = m.paintHex ?? m.baseColor;
  m.paintHex = hex;
  const from = m._fade && m._fade.t < 1 ? shown(m._fade).clone() : new Color(before);
  m._fade = { from, to: new Color(hex), t: runs && hex !== before ? 0 : 1 };
  apply(m, m._fade);
}

export function fade(m: Moto, dt: number): void {
  const { _fade: run } = m;
  if (!run || run.t >= 1 || dt === 0) return;
  run.t = Math.min(1, run.t + dt / TIME);
  apply(m, run);
}

function apply({ rig }: Moto, run: Fade): void {
  if (!rig) return; // it comes in that colour
  const { r, g, b } = shown(run);
  for (const { geometry } of rig.painted) {
    const { color } = geometry.attributes;
    for (const i of shellOf(geometry)) color.setXYZ(i, r, g, b);
    color.needsUpdate = true;
  }
}

const shells = new WeakMap<BufferGeometry, readonly number[]>();

/** The vertices that are lacquered. */
function shellOf(geometry: BufferGeometry): readonly number[] {
  let shell = shells.get(geometry);
  if (!shell) {
    const { aFinish } = geometry.attributes;
    shell = Array.from({ length: aFinish.count }, (_, i) => i).filter((i) => aFinish.getZ(i) === 1);
    shells.set(geometry, shell);
  }
  return shell;
}
