// plate-carrier.ts: the soldier's vest: stiff plates all around, a collar, flaps over groin and seat, and pouches.

import { Vector3 } from 'three';
import { smoothstep } from '../../core/maths';
import { B } from '../skeleton/bones';
import { PieceBuilder, paint, shade, type Weights } from './piece-builder';
import type { ArmorPieceDef } from './pieces';
import { backTop, onTorso, panel, strap } from './vest-parts';

const G = paint(0x535640);
const DARK = shade(G, 0.72);
const WEB = shade(G, 0.8);
const POUCH = paint(0x4b4e3a);
const OFF = 0.014; // m, the plates' outer face

const onPelvis = (): Weights => [[B.PELVIS, 1]];

/** Rows of webbing, 38 to the metre. */
const molle = ({ y }: Vector3) => ((38 * y) % 1 < 0.32 ? WEB : G);

/** Flat in the middle; toward its edges it follows the body again, or they would stand off the chest. */
const pressed = (centre: number) => (phi: number) =>
  0.5 * (1 - smoothstep(0.5, 0.95, Math.abs(phi - centre)));

export function buildMilitary(): ArmorPieceDef {
  const ab = new PieceBuilder();
  const neckline = (phi: number) => 1.44 - 0.06 * Math.exp(-((phi / 0.4) ** 2));
  panel(ab, -0.95, 0.95, neckline, 1.1, OFF, 0.026, molle, { NV: 16, flat: pressed(0) });
  const back = [Math.PI - 0.95, Math.PI + 0.95] as const;
  const armholes = (phi: number) => backTop(phi) + 0.005;
  panel(ab, ...back, armholes, 1.1, OFF, 0.026, molle, { NV: 16, flat: pressed(Math.PI) });
  for (const [from, to] of [
    [0.9, Math.PI - 0.9],
    [0.9 - Math.PI, -0.9],
  ]) {
    panel(ab, from, to, 1.3, 1.09, 0.011, 0.016, molle, { NV: 6 });
  }
  for (const x of [0.105, -0.105]) strap(ab, x, 0.075, 0.011, 0.014, DARK);
  collar(ab);
  const hangs = (y: number) => Math.max(0.94, y);
  // It hangs before the thighs
  panel(ab, -0.42, 0.42, 1.1, 0.88, 0.025, 0.01, G, { NV: 8, yRing: hangs, w: onPelvis });
  // Farther out than the plates: the buttocks would show through
  panel(ab, Math.PI - 0.5, Math.PI + 0.5, 1.07, 0.92, 0.0195, 0.01, G, { NV: 8, w: onPelvis });
  pouches(ab);
  return { geo: ab.geometry(), mat: 'fabric' };
}

/** Open at the throat. */
function collar(ab: PieceBuilder): void {
  const surface = (u: number, v: number) => {
    const phi = 0.9 + u * (2 * Math.PI - 1.8);
    const [s, co] = [Math.sin(phi), Math.cos(phi)];
    return {
      p: new Vector3(0.092 * s, 1.512 - 0.05 * v, -0.022 + 0.088 * co),
      n: new Vector3(s, 0.15, co),
    };
  };
  const w: Weights = [
    [B.CHEST, 0.6],
    [B.NECK, 0.4],
  ];
  ab.shell(30, 2, surface, 0.012, { color: () => DARK, w: () => w });
}

function pouches(ab: PieceBuilder): void {
  for (const phi of [-0.34, 0, 0.34]) {
    onTorso(ab, phi, 1.175, OFF + 0.022, [0.034, 0.052, 0.022], POUCH);
    onTorso(ab, phi, 1.222, OFF + 0.046, [0.035, 0.012, 0.003], DARK);
  }
  onTorso(ab, 0, 1.33, OFF + 0.014, [0.075, 0.036, 0.014], POUCH);
  onTorso(ab, Math.PI, 1.27, OFF + 0.025, [0.1, 0.12, 0.025], POUCH);
}
