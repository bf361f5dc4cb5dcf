// fit-gun.ts: a gun is held by its grip below the origin, and by its handguard or, when it is short, around the other
// hand. In the gun's own coordinates: muzzle toward -Z, the origin just above the grip, m.

import { Box3, Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { GunModelData } from '../../weapons/long-guns/model-data';
import { grip, type HandFit, type HandGrip } from './grip';
import { centroid, crossSection, range } from './surface';

type Gun = Pick<GunModelData, 'muzzle' | 'support' | 'handgun' | 'pump' | 'boxes'>;

const HIGH = 0.008; // m above the grip's middle
const SHORT = 0.36; // m from the grip to the muzzle
const ONE_FINGER = 0.015; // m
const FINGERS = 0.016; // m of the right hand's under the left one

/** Trigger guard and magazine lie further ahead. */
const BELOW_ORIGIN = new Box3(new Vector3(-0.04, -0.14, -0.03), new Vector3(0.04, -0.015, 0.08));

const UP = new Vector3(0, 1, -0.25); // how a grip leans when its shape can't tell
const BEHIND = new Vector3(0.3, -0.1, 1);
const BEHIND_LEFT = new Vector3(-0.62, -0.25, 1);
const AHEAD = new Vector3(-0.42, 0, -1); // the hand lies askew, as the arm comes from behind
const BELOW_LEFT = new Vector3(-1, -0.5, 0.4);

export function fitGun(V: Float32Array, all: readonly number[], gun: Gun): HandFit {
  const right = pistolGrip(V, all, gun.boxes?.grip);
  const short = gun.handgun || Math.abs(gun.muzzle.z) < SHORT;
  const second = gun.boxes?.['front-grip'];
  if (second) return { k: 1, R: right, L: frontGrip(second) };
  return { k: 1, R: right, L: short ? aroundRight(right) : support(V, all, gun) };
}

/** `box`: of the grip, where the model knows it as a part. */
function pistolGrip(V: Float32Array, all: readonly number[], part = BELOW_ORIGIN): HandGrip {
  const box = part.clone().intersect(BELOW_ORIGIN);
  const region = all.filter((i) => box.containsPoint(middle.fromArray(V, i)));
  const top = Math.min(box.max.y, -0.015) + 0.015;
  const a = UP.clone().normalize();
  if (region.length <= 12) return pointing(grip(new Vector3(0, -0.05, 0.012), a, BEHIND, 0.022, 0.014));
  // The hand leans less than the grip: its index finger points ahead
  a.z = 0.55 * (backLean(V, region, top) ?? a.z);
  a.normalize();
  const band = region.filter((i) => V[i + 1] > top - 0.085 && V[i + 1] < top - 0.02);
  const held = band.length > 6 ? band : region;
  const c = centroid(V, held);
  c.addScaledVector(a, HIGH);
  const around = held.filter((i) => Math.abs(V[i + 2] - c.z) < 0.045);
  const found = grip(c, a, BEHIND, 0, 0);
  const [r1, r2] = crossSection(V, around.length > 6 ? around : region, c, found.a, found.o);
  return pointing({ ...found, r1, r2 });
}

/** Of the grip's back, which nothing disturbs: before it are trigger guard and magazine. m of Z for one of Y. */
function backLean(V: Float32Array, region: readonly number[], top: number): number | null {
  let [n, sy, sz, syy, syz] = [0, 0, 0, 0, 0];
  for (let y = top - 0.095; y < top - 0.035; y += 0.012) {
    const there = region.filter((i) => Math.abs(V[i + 1] - y) < 0.006).map((i) => V[i + 2]);
    if (there.length < 4) continue;
    const z = Math.max(...there);
    n++;
    sy += y;
    sz += z;
    syy += y * y;
    syz += y * z;
  }
  return n < 3 ? null : clamp((n * syz - sy * sz) / (n * syy - sy * sy), -0.5, 0.1);
}

const pointing = (hand: HandGrip): HandGrip => ({ ...hand, points: true });

function aroundRight({ c, a, r1, r2 }: HandGrip): HandGrip {
  const lower = c.clone().addScaledVector(a, -ONE_FINGER);
  return { ...grip(lower, a, BEHIND_LEFT, r1 + FINGERS, r2 + FINGERS), over: true };
}

function frontGrip(box: Box3): HandGrip {
  const { x, z } = box.getSize(size).multiplyScalar(0.5);
  return grip(box.getCenter(middle), UP, BEHIND_LEFT, z, x);
}

const size = new Vector3();
const middle = new Vector3();

function support(V: Float32Array, all: readonly number[], gun: Gun): HandGrip {
  const { muzzle, pump } = gun;
  const slides = pump?.visible ? pump : undefined;
  const c = gun.support ?? slides?.userData.home ?? handguard(V, all, muzzle);
  const slice = all.filter((i) => Math.abs(V[i + 2] - c.z) < 0.03 && V[i + 1] < muzzle.y + 0.025);
  const found: HandGrip = grip(c, AHEAD, BELOW_LEFT, 0.022, 0.022);
  if (slides) Object.assign(found, { on: slides, from: slides.position.clone() });
  if (slice.length <= 6) return found;
  const [r1, r2] = crossSection(V, slice, c, found.a, found.o);
  return { ...found, r1, r2 };
}

/** Where the gun reaches least deep below the barrel, not far from its middle: magazines and receivers are deeper. */
function handguard(V: Float32Array, all: readonly number[], muzzle: Vector3): Vector3 {
  let lowest = Number.POSITIVE_INFINITY;
  const best = new Vector3(0, 0.42 * muzzle.y - 0.02, 0.42 * muzzle.z);
  for (let station = 0; station <= 12; station++) {
    const f = 0.28 + 0.03 * station;
    const z = muzzle.z * f;
    const there = all.filter(
      (i) => Math.abs(V[i + 2] - z) < 0.03 && Math.abs(V[i]) < 0.06 && V[i + 1] < muzzle.y + 0.025,
    );
    if (there.length < 6) continue;
    const [y0, y1] = range(V, there, 1);
    const score = muzzle.y - y0 + 0.3 * Math.abs(f - 0.42) * Math.abs(muzzle.z);
    if (score >= lowest) continue;
    lowest = score;
    const [x0, x1] = range(V, there, 0);
    best.set((x0 + x1) / 2, (y0 + y1) / 2, z);
  }
  return best;
}
