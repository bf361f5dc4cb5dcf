// struct-crossings.ts: the bones, organs, vessels and nerves that a ray meets in a posed body. They are capsules and
// spheres in the frames of the skin bones, so the ray is carried to them.

import { type AnatomyStruct, KIND } from '../anatomy/structures';
import type { BodyDef, SkinBone } from '../shape/body-def';
import { xformDirInv } from '../skeleton/transform';
import type { StructHit } from './ballistics';
import type { TracedBody } from './posed-skin';

const HARM = 0.004; // m: a path that passes a structure this near still hurts it
const LOOSE = 0.01; // m by which a structure may lie outside the stretch between the skins
const LEAST_CHORD = 0.002; // m
const SHELL_CHORD = 0.01; // m

// The ray in the frame of the bone at hand, in the bone's own metres: larger people have longer ones.
const o = new Float32Array(3);
const d = new Float32Array(3);

/** How the ray passes the structure last asked about, in the bone's own metres from `o`. */
const pass = { tIn: 0.5, tOut: 0.5, close: 0.5, u: 0.5 };

/**
 * What a ray meets between its first skin at (x, y, z), t0 m from where it began, and its last skin at t1, nearest
 * first. It starts at the skin because a far origin would cost the frames' 32-bit numbers millimetres.
 */
export function traceStructs(
  c: TracedBody,
  x: number,
  y: number,
  z: number,
  dx: number,
  dy: number,
  dz: number,
  t0: number,
  t1: number,
): StructHit[] {
  const { frames } = c.rag;
  const hits: StructHit[] = [];
  for (const { bone, structs, balls } of bonesOf(c.def)) {
    const m = 16 * bone;
    const size = Math.hypot(frames[m], frames[m + 1], frames[m + 2]);
    xformDirInv(frames, m, x - frames[m + 12], y - frames[m + 13], z - frames[m + 14], o, 0);
    xformDirInv(frames, m, dx * size, dy * size, dz * size, d, 0);
    if (!nearBall(balls, structs.length)) continue;
    for (let i = 0; i < structs.length; i++) {
      if (nearBall(balls, i) && meets(structs[i])) addHits(hits, structs[i], size, t0, t1 - t0);
    }
  }
  return hits.sort((a, b) => a.t - b.t);
}

/** Adds what `pass` tells of a structure, if it lies between the skins. A shell is met going in and coming out. */
function addHits(hits: StructHit[], s: AnatomyStruct, size: number, t0: number, inside: number): void {
  const { close, u } = pass;
  const tIn = pass.tIn * size;
  const tOut = pass.tOut * size;
  if (tOut < -LOOSE || tIn > inside + LOOSE) return;
  if (s.kind === KIND.SHELL) {
    if (tIn >= -LOOSE && tIn <= inside) hits.push({ s, t: t0 + tIn, close: 1, u, chord: SHELL_CHORD });
    if (tOut >= 0 && tOut <= inside + LOOSE) hits.push({ s, t: t0 + tOut, close: 1, u, chord: SHELL_CHORD });
    return;
  }
  const from = Math.max(0, tIn);
  const chord = Math.max(LEAST_CHORD, Math.min(tOut, inside) - from);
  hits.push({ s, t: t0 + from, close, u, chord });
}

const WAYS = [-1, 1] as const;
const ALONG = 1e-6; // squared sine below which a ray runs along the axis

/** Fills `pass`, or returns false where the ray stays too far off. A sphere is a capsule without length. */
function meets({ la, lb, r, len }: AnatomyStruct): boolean {
  const reach = r + HARM;
  // e: unit vector along the structure's axis; w: from its end a to the ray's start
  const ex = lb ? (lb[0] - la[0]) / len : 0;
  const ey = lb ? (lb[1] - la[1]) / len : 0;
  const ez = lb ? (lb[2] - la[2]) / len : 0;
  const wx = o[0] - la[0];
  const wy = o[1] - la[1];
  const wz = o[2] - la[2];
  const cosine = d[0] * ex + d[1] * ey + d[2] * ez;
  const sine2 = 1 - cosine * cosine;
  const dw = d[0] * wx + d[1] * wy + d[2] * wz;
  const ew = ex * wx + ey * wy + ez * wz;
  // The point of the axis nearest to the ray, s from a, and the ray's point beside it
  const s = Math.min(len, Math.max(0, sine2 < ALONG ? ew : (ew - cosine * dw) / sine2));
  const t = s * cosine - dw;
  const away = Math.hypot(wx + d[0] * t - ex * s, wy + d[1] * t - ey * s, wz + d[2] * t - ez * s);
  if (away > reach) return false;
  pass.close = 1 - away / reach;
  pass.u = lb ? s / len : 0.5;

  // Where it crosses the endless tube, or the round end if it leaves the tube's length first
  const steep2 = Math.max(ALONG, sine2);
  const middle = (cosine * ew - dw) / steep2;
  const ww = wx * wx + wy * wy + wz * wz;
  const off2 = ww + 2 * middle * dw + middle * middle - (ew + middle * cosine) ** 2;
  const half = Math.sqrt(Math.max(0, reach * reach - off2) / steep2);
  for (const way of WAYS) {
    let at = middle + way * half;
    const along = ew + at * cosine;
    if (along < 0 || along > len) {
      const end = along < 0 ? 0 : len;
      at = end * cosine - dw;
      const endOff2 = ww - 2 * end * ew + end * end - at * at;
      at += way * Math.sqrt(Math.max(0, reach * reach - endOff2));
    }
    if (way < 0) pass.tIn = at;
    else pass.tOut = at;
  }
  return true;
}

// ---- the structures of each bone, with what bounds them

interface BoneStructs {
  bone: SkinBone;
  structs: readonly AnatomyStruct[];
  balls: Float32Array; // centre and radius round each structure, and last round them all
}

const known = new WeakMap<readonly AnatomyStruct[], BoneStructs[]>();

function bonesOf({ STRUCTS, NB }: BodyDef): BoneStructs[] {
  let list = known.get(STRUCTS);
  if (!list) {
    list = [];
    for (let bone = 0; bone < NB; bone++) {
      const structs = STRUCTS.filter((s) => s.bone === bone);
      if (structs.length > 0) list.push({ bone, structs, balls: ballsAround(structs) });
    }
    known.set(STRUCTS, list);
  }
  return list;
}

const ROUNDING = 1e-4; // m

function ballsAround(structs: readonly AnatomyStruct[]): Float32Array {
  const balls = structs.map(({ la, lb, len, r }) => {
    const [x, y, z] = [0, 1, 2].map((k) => (la[k] + (lb ?? la)[k]) / 2);
    return { x, y, z, r: len / 2 + r + HARM + ROUNDING };
  });
  const mean = (k: 'x' | 'y' | 'z') => balls.reduce((sum, ball) => sum + ball[k], 0) / balls.length;
  const [x, y, z] = [mean('x'), mean('y'), mean('z')];
  const r = Math.max(...balls.map((ball) => Math.hypot(ball.x - x, ball.y - y, ball.z - z) + ball.r));
  return Float32Array.from([...balls, { x, y, z, r }].flatMap((ball) => [ball.x, ball.y, ball.z, ball.r]));
}

/** Whether the ray, prolonged both ways, meets ball i. */
function nearBall(balls: Float32Array, i: number): boolean {
  const x = balls[4 * i] - o[0];
  const y = balls[4 * i + 1] - o[1];
  const z = balls[4 * i + 2] - o[2];
  const along = x * d[0] + y * d[1] + z * d[2];
  return x * x + y * y + z * z - along * along <= balls[4 * i + 3] ** 2;
}
