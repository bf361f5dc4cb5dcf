// great-helm.ts: a knight's helm: a steel cylinder around the whole head with a slit for the eyes.

import { Vector3 } from 'three';
import { HEADW, PieceBuilder, paint, type SurfacePoint, shade } from './piece-builder';
import type { ArmorPieceDef } from './pieces';

const RX = 0.104; // m
const RZ = 0.127;
const CZ = 0.009;
const TOP = 1.766;
const CAP = 0.2; // share of the profile that lies over the crown

function profile(u: number, v: number): SurfacePoint {
  const phi = 2 * Math.PI * u - Math.PI;
  const [s, co] = [Math.sin(phi), Math.cos(phi)];
  const cap = v < CAP;
  const t = cap ? v / CAP : (v - CAP) / (1 - CAP);
  const r = cap ? Math.sin((t * Math.PI) / 2) : 1 - 0.035 * t;
  const y = cap ? TOP + 0.03 * Math.cos((t * Math.PI) / 2) : TOP - 0.25 * t;
  const front = Math.max(0, co);
  const nose = cap ? 0 : 0.009 * Math.exp(-(((RX * s) / 0.008) ** 2)) * front;
  const rise = cap ? 2 * Math.cos((t * Math.PI) / 2) : 0;
  return {
    p: new Vector3(RX * r * s, y, CZ + RZ * r * (co - 0.1 * front ** 4) + nose),
    n: new Vector3(s / RX, rise, co / RZ),
  };
}

const THICK = 0.0035; // m

/** Where its inside ends, in the direction of (x, z). */
export function rimOfGreatHelm(x: number, z: number): Vector3 {
  const { p, n } = profile(Math.atan2(x / RX, (z - CZ) / RZ) / (2 * Math.PI) + 0.5, 1);
  return p.addScaledVector(n.normalize(), -THICK);
}

/** 17 mm high, with a bar over the nose. */
const inSlit = ({ x, y, z }: Vector3): boolean =>
  Math.abs(y - 1.664) < 0.0085 && Math.cos(Math.atan2(x, z - CZ)) > 0.42 && Math.abs(x) > 0.011;

/** To breathe through, by the right cheek. */
function isBreath(iu: number, iv: number, { x, y, z }: Vector3): boolean {
  const phi = Math.atan2(x, z - CZ);
  return y > 1.565 && y < 1.615 && phi > -1 && phi < -0.3 && iu % 2 === 0 && iv % 2 === 0;
}

export function buildMedieval(): ArmorPieceDef {
  const ab = new PieceBuilder();
  const grey = paint(0x9ba1a6);
  const isBand = ({ x, y, z }: Vector3) =>
    (y > 1.685 && y < 1.7) || (Math.abs(x) < 0.013 && z > 0.05 && y < 1.7);
  ab.shell(72, 40, profile, THICK, {
    closedU: true,
    skip: (iu, iv, mid) => inSlit(mid) || isBreath(iu, iv, mid),
    color: (p) => (isBand(p) ? shade(grey, 0.78) : grey),
    inner: paint(0x262422),
    w: () => HEADW,
  });
  const up = new Vector3(0, 1, 0);
  for (let i = -6; i <= 6; i++) {
    const phi = 0.4 * i;
    const [s, co] = [Math.sin(phi), Math.cos(phi)];
    const z = CZ + (RZ + 0.002) * (co - 0.1 * Math.max(0, co) ** 4);
    const ax = [new Vector3(co, 0, -s), up, new Vector3(s, 0, co)] as const;
    ab.box(new Vector3((RX + 0.002) * s, 1.692, z), [0.0045, 0.0045, 0.003], ax, shade(grey, 1.15), HEADW);
  }
  return { geo: ab.geometry(), mat: 'metal' };
}
