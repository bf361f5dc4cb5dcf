// strokes.ts: the limbs of a person in the water, in the body's own frame: +X its left, +Y up, +Z ahead. All measures are
// metres of a body of 1.75 m.

import { P } from '../../skeleton/particles';
import type { Swimmer } from './swimmer';

const { abs, cos, max, sin, PI } = Math;

let L: Float32Array = new Float32Array(0); // the pose that is being built
let size = 1;
let tilt = 0; // rad, forward
let back = 0; // rad, of the head

/** Bends the limbs of the rest pose into the stroke. Returns how far the body leans forward, rad. */
export function humanLimbs(s: Swimmer, pose: Float32Array): number {
  L = pose;
  size = s.c.def.scale ?? 1;
  tilt = 0.12;
  back = -0.1;
  for (let side = 0; side < 2; side++) {
    arm(s, side);
    leg(s, side);
  }
  if (s.ladder && (s.style === 'cling' || s.style === 'climb')) {
    tilt = 0.06; // looks up along the rungs
    back = 0.25;
  }
  // The head stays level however far the body leans.
  const up = 0.9 * tilt + back;
  pitch(P.HEAD, up);
  pitch(P.FACE, up);
  if (abs(s.look) > 0.01) {
    yaw(P.HEAD, s.look);
    yaw(P.FACE, s.look);
  }
  return tilt;
}

/** Puts particle i at so many m from another. */
function from(base: number, i: number, x: number, y: number, z: number): void {
  L[3 * i] = L[3 * base] + size * x;
  L[3 * i + 1] = L[3 * base + 1] + size * y;
  L[3 * i + 2] = L[3 * base + 2] + size * z;
}

function pitch(i: number, a: number): void {
  const n = 3 * P.NECK;
  const dy = L[3 * i + 1] - L[n + 1];
  const dz = L[3 * i + 2] - L[n + 2];
  L[3 * i + 1] = L[n + 1] + dy * cos(a) + dz * sin(a);
  L[3 * i + 2] = L[n + 2] + dz * cos(a) - dy * sin(a);
}

function yaw(i: number, a: number): void {
  const n = 3 * P.NECK;
  const dx = L[3 * i] - L[n];
  const dz = L[3 * i + 2] - L[n + 2];
  L[3 * i] = L[n] + dx * cos(a) + dz * sin(a);
  L[3 * i + 2] = L[n + 2] + dz * cos(a) - dx * sin(a);
}

// ---- arms. `o` points outward: 1 for the left, -1 for the right

function arm(s: Swimmer, side: number): void {
  const o = 1 - 2 * side;
  const f = s.phase;
  switch (s.style) {
    case 'climb':
      if (s.climbB) prop(side, o);
      else scull(f, side, o);
      break;
    case 'tread':
    case 'cling':
      scull(f, side, o);
      break;
    case 'swim':
      if (s.sprint > 0.5) crawl(f, side, o);
      else breaststroke(f, side, o);
      break;
    case 'idr':
      pressDown(f, side, o);
      break;
    case 'under':
      reachUp(f, side, o);
      break;
    default:
      flail(f, side, o);
  }
}

/** On the bank, the chest over the edge. */
function prop(side: number, o: number): void {
  from(P.SHO_L + side, P.WRI_L + side, 0.2 * o, -0.05, 0.42);
  from(P.WRI_L + side, P.HAND_L + side, 0.03 * o, -0.02, 0.14);
  from(P.SHO_L + side, P.ELB_L + side, 0.25 * o, -0.12, 0.2);
  tilt = 1.25;
  back = 0.3;
}

/** Figures of eight before the chest. */
function scull(f: number, side: number, o: number): void {
  const a = sin(f + 0.4 * side);
  from(P.SHO_L + side, P.WRI_L + side, o * (0.22 + 0.13 * a), -0.3, 0.24 + 0.05 * cos(f));
  from(P.WRI_L + side, P.HAND_L + side, 0.06 * o * a, -0.02, 0.13);
  from(P.SHO_L + side, P.ELB_L + side, 0.2 * o, -0.2, 0.04);
}

/** Head up, the arms half a cycle apart: drawn back under the body, swung forward above the water. */
function crawl(f: number, side: number, o: number): void {
  const cycle = f / (2 * PI) + side / 2;
  const p = cycle - Math.floor(cycle);
  const pulls = p < 0.5;
  const u = pulls ? 2 * p : 2 * p - 1;
  const b = sin(PI * u);
  if (pulls) {
    from(P.SHO_L + side, P.WRI_L + side, o * (0.12 + 0.08 * b), 0.6 - 1.05 * u, 0.12 + 0.25 * b);
    from(P.WRI_L + side, P.HAND_L + side, 0.02 * o, 0.12 - 0.2 * u, 0.04);
    from(P.SHO_L + side, P.ELB_L + side, o * (0.2 + 0.06 * b), 0.3 - 0.55 * u, 0.1 + 0.1 * b);
  } else {
    from(P.SHO_L + side, P.WRI_L + side, o * (0.22 + 0.06 * b), -0.45 + 1.05 * u, -0.1 - 0.14 * b);
    from(P.WRI_L + side, P.HAND_L + side, 0.02 * o, 0.1, -0.02);
    from(P.SHO_L + side, P.ELB_L + side, 0.26 * o, -0.15 + 0.45 * u, -0.04 - 0.22 * b);
  }
  tilt = 1.25;
  back = -0.18;
}

function breaststroke(f: number, side: number, o: number): void {
  const g = max(0, sin(f));
  const n = max(0, -sin(f));
  from(
    P.SHO_L + side,
    P.WRI_L + side,
    o * (0.08 + 0.3 * g),
    -0.12 - 0.18 * g + 0.05 * n,
    0.5 - 0.42 * g - 0.15 * n,
  );
  from(P.WRI_L + side, P.HAND_L + side, 0.02 * o, -0.02, 0.04 + 0.15 * (1 - g));
  from(P.SHO_L + side, P.ELB_L + side, o * (0.14 + 0.18 * g), -0.12 - 0.05 * g, 0.2 - 0.1 * g);
  tilt = 0.85;
}

/** Who drowns doesn't wave: the arms press on the water to the sides, the head lies back. */
function pressDown(f: number, side: number, o: number): void {
  const q = 0.5 + 0.5 * sin(1.2 * f + 0.35 * side);
  from(P.SHO_L + side, P.WRI_L + side, 0.42 * o, -0.04 - 0.2 * q, 0.12);
  from(P.WRI_L + side, P.HAND_L + side, 0.13 * o, -0.03 - 0.04 * q, 0.04);
  from(P.SHO_L + side, P.ELB_L + side, 0.22 * o, -0.06 - 0.08 * q, 0.06);
  tilt = -0.05;
  back = 0.55;
}

/** One after the other, toward the light. */
function reachUp(f: number, side: number, o: number): void {
  const r = 0.5 + 0.5 * sin(f + PI * side);
  from(P.SHO_L + side, P.WRI_L + side, 0.16 * o, -0.28 + 0.78 * r, 0.1 + 0.12 * (1 - r));
  from(P.WRI_L + side, P.HAND_L + side, 0, 0.14 * r - 0.1 * (1 - r), 0.03);
  from(P.SHO_L + side, P.ELB_L + side, 0.24 * o, -0.12 + 0.32 * r, 0.1);
  tilt = -0.05;
  back = 0.6;
}

function flail(f: number, side: number, o: number): void {
  from(
    P.SHO_L + side,
    P.WRI_L + side,
    o * (0.25 + 0.2 * sin(1.7 * f + side)),
    0.1 + 0.4 * sin(2.3 * f + 2 * side),
    0.15 + 0.2 * sin(1.3 * f + side),
  );
  from(P.WRI_L + side, P.HAND_L + side, 0.05 * o, 0.08 * sin(3.1 * f), 0.1);
  from(P.SHO_L + side, P.ELB_L + side, 0.26 * o, 0.05 * sin(1.9 * f), 0.05);
  tilt = 0.25 * sin(0.7 * f);
  back = 0.4;
}

// ---- legs

/** How wide the legs kick in turn; 0.8 where nothing is said. */
const KICK: Partial<Record<string, number>> = { idr: 0.35, thrash: 1.3, under: 1.1 };

function leg({ style, sprint, phase: f }: Swimmer, side: number): void {
  const o = 1 - 2 * side;
  const hip = P.HIP_L + side;
  const knee = P.KNEE_L + side;
  const ankle = P.ANK_L + side;
  if (style === 'swim' && sprint > 0.5) {
    const w = sin(3 * f + PI * side); // flutters
    from(hip, knee, 0.05 * o, -0.42, 0.03 + 0.07 * w);
    from(knee, ankle, 0, -0.4, -0.02 + 0.12 * w);
  } else if (style === 'swim') {
    const e = max(0, sin(f - 1.3)); // like a frog
    from(hip, knee, o * (0.08 + 0.14 * e), -0.36 + 0.2 * e, 0.06 + 0.16 * e);
    from(knee, ankle, 0.05 * o * e, -0.4 + 0.3 * e, -0.1 - 0.18 * e);
  } else {
    const w = (KICK[style] ?? 0.8) * sin((style === 'thrash' ? 1.4 : 1) * f + PI * side);
    from(hip, knee, 0.04 * o, -0.4, 0.1 + 0.14 * w);
    from(knee, ankle, 0, -0.38 + 0.06 * abs(w), -0.08 - 0.14 * w);
  }
  from(ankle, P.HEEL_L + side, 0, 0.04, -0.05);
  from(ankle, P.TOE_L + side, 0, -0.13, 0.05);
}
