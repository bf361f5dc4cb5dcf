// vest-parts.ts: what vests are put together from: panels, straps, pouches, tape and lettering, all laid on the torso.

import { type Color, Vector3 } from 'three';
import { clamp, smoothstep } from '../../core/maths';
import { B } from '../skeleton/bones';
import { type Axes, type PieceBuilder, paint, type SurfacePoint, shade, type Weights } from './piece-builder';
import { ring, shoulderTop, torsoAt, torsoW } from './torso';

/** A number, or one for each azimuth. */
type Along = number | ((phi: number) => number);

const at = (value: Along, phi: number): number => (typeof value === 'number' ? value : value(phi));

export interface PanelOptions {
  NU?: number;
  NV?: number;
  flat?: Along;
  yRing?: (y: number) => number;
  w?: (p: Vector3) => Weights;
}

/** The top edge of a front panel: a neckline in the middle. */
export const policeTop = (phi: number): number => 1.43 - 0.075 * Math.exp(-((phi / 0.42) ** 2));

/** Covers the torso between two azimuths and two heights. `off`: m to its outer face; its thickness goes inward. */
export function panel(
  ab: PieceBuilder,
  phi0: number,
  phi1: number,
  top: Along,
  bot: Along,
  off: number,
  thick: number,
  color: Color | ((p: Vector3) => Color),
  opt: PanelOptions = {},
): void {
  const NU = opt.NU ?? Math.max(6, Math.ceil(Math.abs(phi1 - phi0) * 11));
  const surface = (u: number, v: number): SurfacePoint => {
    const phi = phi0 + (phi1 - phi0) * u;
    const y = at(top, phi) + (at(bot, phi) - at(top, phi)) * v;
    return torsoAt(phi, y, off, at(opt.flat ?? 0, phi), opt.yRing?.(y) ?? y);
  };
  ab.shell(NU, opt.NV ?? 12, surface, thick, {
    color: typeof color === 'function' ? color : () => color,
    w: opt.w ?? torsoW,
  });
}

const BLADES = 0.008; // m that the shoulder blades stand out
const SINKS = 0.02; // m that the strap may lie lower than its curve, toward the arm,
const RISES = 0.02; // and higher, or it would climb the neck

/** Over the shoulder at x, from chest to back. */
export function strap(
  ab: PieceBuilder,
  x: number,
  wide: number,
  off: number,
  thick: number,
  color: Color,
): void {
  const end = (y: number, back: boolean): Vector3 => {
    const phi = Math.asin(Math.min(0.95, x / (ring(y)[1] + off)));
    return torsoAt(back ? Math.PI - phi : phi, y, back ? off + BLADES : off).p;
  };
  const [F, K] = [end(1.425, false), end(1.44, true)];
  const over = new Vector3(x, 1.488 + 0.6 * off, -0.018);
  const curve = (t: number): Vector3 =>
    F.clone()
      .multiplyScalar((1 - t) ** 2)
      .addScaledVector(over, 2 * t * (1 - t))
      .addScaledVector(K, t * t);
  const across = new Vector3(1, 0, 0);
  const surface = (u: number, v: number): SurfacePoint => {
    const tangent = curve(Math.min(1, u + 0.01)).sub(curve(Math.max(0, u - 0.01)));
    const n = tangent.normalize().cross(across).normalize();
    if (n.y < 0) n.negate();
    const p = curve(u);
    p.x += (v - 0.5) * wide;
    // Shoulders slope and bulge: the strap lies on them.
    p.y = clamp(shoulderTop(p.x, p.z) + off, p.y - SINKS, p.y + RISES);
    return { p, n };
  };
  ab.shell(14, 1, surface, thick, { color: () => color, w: () => [[B.CHEST, 1]] });
}

const UP = new Vector3(0, 1, 0);

/** A box on the torso, turned by `ang` in its surface. Returns its centre. */
export function onTorso(
  ab: PieceBuilder,
  phi: number,
  y: number,
  off: number,
  h: readonly [number, number, number],
  color: Color,
  ang = 0,
): Vector3 {
  const { p, n } = torsoAt(phi, y, off);
  n.normalize();
  let t = new Vector3(n.z, 0, -n.x); // along the surface, or tape would let the lettering through
  let up = UP;
  if (ang !== 0) {
    const turned = t.clone().multiplyScalar(Math.cos(ang)).addScaledVector(UP, Math.sin(ang));
    up = new Vector3().crossVectors(n, turned).normalize();
    t = turned.normalize();
  }
  const ax: Axes = [t, up, n];
  ab.box(p, h, ax, color, torsoW(p));
  return p;
}

/** Azimuth of a point xs m from the middle, counted from the viewer's left, so that words read on both sides. */
function azimuth(xs: number, y: number, off: number, back: boolean): number {
  const x = back ? -xs : xs;
  const phi = Math.asin(clamp(x / (ring(y)[1] + off), -0.95, 0.95));
  return back ? Math.PI - phi : phi;
}

const PIECE = 0.022; // m

/** A strip of tape, in short pieces that overlap. */
export function tapeBand(
  ab: PieceBuilder,
  back: boolean,
  yC: number,
  W: number,
  hh: number,
  off: number,
  color: Color,
  tilt = 0,
): void {
  const n = Math.max(3, Math.ceil(W / PIECE));
  const seg = W / n;
  for (let k = 0; k < n; k++) {
    const xs = -W / 2 + (k + 0.5) * seg;
    const y = yC + xs * tilt;
    onTorso(ab, azimuth(xs, y, off, back), y, off, [0.56 * seg, hh, 0.0006], color, back ? -tilt : tilt);
  }
}

// ---- lettering

const FONT: Readonly<Record<string, string>> = {
  P: '11110 10001 10001 11110 10000 10000 10000',
  O: '01110 10001 10001 10001 10001 10001 01110',
  L: '10000 10000 10000 10000 10000 10000 11111',
  I: '01110 00100 00100 00100 00100 00100 01110',
  C: '01111 10000 10000 10000 10000 10000 01111',
  E: '11111 10000 10000 11110 10000 10000 11111',
};

/** In dots of px m. */
function letters(
  ab: PieceBuilder,
  text: string,
  back: boolean,
  yC: number,
  px: number,
  off: number,
  color: Color,
): void {
  const W = (6 * text.length - 1) * px;
  [...text].forEach((letter, li) => {
    FONT[letter].split(' ').forEach((row, r) => {
      const y = yC + (3 - r) * px;
      [...row].forEach((dot, c) => {
        const xs = -W / 2 + (6 * li + c + 0.5) * px;
        if (dot === '1') onTorso(ab, azimuth(xs, y, off, back), y, off, [px / 2, px / 2, 0.0008], color);
      });
    });
  });
}

// ---- parts of several vests

export const FRONT = 1.1; // rad to each side that a front panel reaches
export const BACK = 1.15;

/** The top edge of a back panel: cut out for the arms. */
export const backTop = (phi: number): number => 1.45 - 0.125 * smoothstep(0.5, 0.92, Math.abs(phi - Math.PI));

/** On each flank a band with a hook-and-loop strap over it. */
export function flanks(ab: PieceBuilder, side: Color): void {
  for (const [from, to] of [
    [FRONT, Math.PI - BACK],
    [BACK - Math.PI, -FRONT],
  ]) {
    panel(ab, from, to, 1.25, 1.1, 0.01, 0.006, side, { NV: 3 });
    panel(ab, from, to, 1.2, 1.165, 0.0165, 0.003, shade(side, 0.75), { NV: 1 });
  }
}

const PANEL_OFF = 0.012; // m from the skin to the panels' outer face
export const LETTERS_OFF = PANEL_OFF + 0.0008; // on that face

export function buildPoliceBase(ab: PieceBuilder, navy: Color): void {
  panel(ab, -FRONT, FRONT, policeTop, 1.05, PANEL_OFF, 0.011, navy, { NV: 14 });
  panel(ab, Math.PI - BACK, Math.PI + BACK, backTop, 1.06, PANEL_OFF, 0.011, navy, { NV: 14 });
  flanks(ab, shade(navy, 0.8));
  for (const x of [0.108, -0.108]) strap(ab, x, 0.052, 0.012, 0.009, navy);
  const white = paint(0xe4e6e8);
  letters(ab, 'POLICE', true, 1.335, 0.0068, LETTERS_OFF, white);
  letters(ab, 'POLICE', false, 1.33, 0.0032, LETTERS_OFF, white);
}
