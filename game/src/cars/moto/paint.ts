// paint.ts: gives a motorbike another colour: its tank, covers and fenders. The rest keeps its own.

import { BufferGeometry, Color } from 'three';
import { smooth } from '../../core/maths';
import type { Moto } from './moto';

const TIME = 0.45; // s of a fade

export interface Fade {
  readonly from: Color;
  readonly to: Color;
  t: number; // 0..1
}

const now = new Color();

/**
 * Returns the shared `now`, which the next call overwrites: clone it to keep it.
 */
const shown = ({ from, to, t }: Fade): Color => now.lerpColors(from, to, smooth(t));

export function paint(m: Moto, hex: number, runs: boolean): void {
  const before = m.paintHex ?? m.baseColor;
  m.paintHex = hex;
  // A fade cut short goes on from the colour on show, so nothing jumps.
  const from = m._fade && m._fade.t < 1 ? shown(m._fade).clone() : new Color(before);
  // With t at 1 the new colour is applied at once and fade has nothing left to do.
  m._fade = { from, to: new Color(hex), t: runs && hex !== before ? 0 : 1 };
  apply(m, m._fade);
}

export function fade(m: Moto, dt: number): void {
  const { _fade: run } = m;
  if (!run || run.t >= 1 || dt === 0) return;
  // Capped at 1, so a long frame ends exactly on the target: 0.2 s adds 0.44, and 0.4 s more would
  // make 1.33.
  run.t = Math.min(1, run.t + dt / TIME);
  apply(m, run);
}

function apply({ rig }: Moto, run: Fade): void {
  if (!rig) return; // it comes in that colour
  for (const { geometry } of rig.painted) lacquer(geometry, shown(run));
}

/** Shares all but its colours. */
export function copyIn(hex: number, shape: BufferGeometry): BufferGeometry {
  const { position, normal, aFinish, color } = shape.attributes;
  const copy = new BufferGeometry();
  copy.setAttribute('position', position).setAttribute('normal', normal).setAttribute('aFinish', aFinish);
  copy.setAttribute('color', color.clone());
  copy.boundingSphere = shape.boundingSphere;
  lacquer(copy, now.setHex(hex));
  return copy;
}

function lacquer({ attributes: { color, aFinish } }: BufferGeometry, { r, g, b }: Color): void {
  for (const i of shellOf(aFinish)) color.setXYZ(i, r, g, b);
  color.needsUpdate = true;
}

type Finishes = BufferGeometry['attributes'][string];

/**
 * Keyed by the finish attribute, which copies share, so the search runs once for all of them. The
 * list isn't renewed: finishes must not change after their first use here.
 */
const shells = new WeakMap<Finishes, readonly number[]>();

/** The vertices that are lacquered. */
function shellOf(finishes: Finishes): readonly number[] {
  let shell = shells.get(finishes);
  if (!shell) {
    shell = Array.from({ length: finishes.count }, (_, i) => i).filter((i) => finishes.getZ(i) === 1);
    shells.set(finishes, shell);
  }
  return shell;
}
