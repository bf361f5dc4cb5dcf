// spin.ts: the rigid rotation in a cloud of moving masses. Collect the masses, then solve for it.

const inertia = new Float64Array(6); // xx yy zz xy xz yz, kg m2
const moment = new Float64Array(3);

/** The rotation vector found by `solveSpin`, in the unit of the velocities given, per radian. */
export const turn = new Float64Array(3);

export function clearSpin(): void {
  inertia.fill(0);
  moment.fill(0);
}

/** Adds a mass at the lever r with the velocity (or acceleration) v. */
export function addSpin(
  m: number,
  rx: number,
  ry: number,
  rz: number,
  vx: number,
  vy: number,
  vz: number,
): void {
  inertia[0] += m * (ry * ry + rz * rz);
  inertia[1] += m * (rx * rx + rz * rz);
  inertia[2] += m * (rx * rx + ry * ry);
  inertia[3] -= m * rx * ry;
  inertia[4] -= m * rx * rz;
  inertia[5] -= m * ry * rz;
  moment[0] += m * (ry * vz - rz * vy);
  moment[1] += m * (rz * vx - rx * vz);
  moment[2] += m * (rx * vy - ry * vx);
}

/**
 * Adds the first `count` particles of a list, each with the mass of its place in it, with the velocities u and levers from
 * `centre`. In one loop, since a call for each would box its numbers.
 */
export function addSpins(
  x: Float32Array,
  u: Float64Array,
  { count, list }: { readonly count: number; readonly list: Uint8Array },
  mass: Float64Array,
  centre: Float64Array,
): void {
  const cx = centre[0];
  const cy = centre[1];
  const cz = centre[2];
  let xx = 0;
  let yy = 0;
  let zz = 0;
  let xy = 0;
  let xz = 0;
  let yz = 0;
  let mx = 0;
  let my = 0;
  let mz = 0;
  for (let n = 0; n < count; n++) {
    const o = 3 * list[n];
    const m = mass[n];
    const rx = x[o] - cx;
    const ry = x[o + 1] - cy;
    const rz = x[o + 2] - cz;
    xx += m * (ry * ry + rz * rz);
    yy += m * (rx * rx + rz * rz);
    zz += m * (rx * rx + ry * ry);
    xy -= m * rx * ry;
    xz -= m * rx * rz;
    yz -= m * ry * rz;
    mx += m * (ry * u[o + 2] - rz * u[o + 1]);
    my += m * (rz * u[o] - rx * u[o + 2]);
    mz += m * (rx * u[o + 1] - ry * u[o]);
  }
  inertia[0] += xx;
  inertia[1] += yy;
  inertia[2] += zz;
  inertia[3] += xy;
  inertia[4] += xz;
  inertia[5] += yz;
  moment[0] += mx;
  moment[1] += my;
  moment[2] += mz;
}

/** Solves inertia * turn = moment by cofactors; false when the masses lie on a line and it is undefined. */
export function solveSpin(): boolean {
  const xx = inertia[0];
  const yy = inertia[1];
  const zz = inertia[2];
  const xy = inertia[3];
  const xz = inertia[4];
  const yz = inertia[5];
  const a = yy * zz - yz * yz;
  const b = xz * yz - xy * zz;
  const c = xy * yz - xz * yy;
  const det = xx * a + xy * b + xz * c;
  if (Math.abs(det) < 1e-9) return false;
  const d = xx * zz - xz * xz;
  const e = xy * xz - xx * yz;
  const f = xx * yy - xy * xy;
  const lx = moment[0] / det;
  const ly = moment[1] / det;
  const lz = moment[2] / det;
  turn[0] = a * lx + b * ly + c * lz;
  turn[1] = b * lx + d * ly + e * lz;
  turn[2] = c * lx + e * ly + f * lz;
  return true;
}
