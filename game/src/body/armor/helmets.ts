// helmets.ts: helmets that are domes over the head: hard hat, steel helmet, combat helmet, motorcycle helmet. Angles:
// azimuth phi as on the torso, theta from the crown down.

import { MathUtils, Vector3 } from 'three';
import { smoothstep } from '../../core/maths';
import { type Axes, HEADW, PieceBuilder, paint, type SurfacePoint, shade, WORLD_AXES } from './piece-builder';
import type { ArmorPieceDef } from './pieces';

/** The helmet centre, near the centre of the head. */
export const HC = new Vector3(0, 1.664, 0.002);

/**
 * Takes an azimuth in radians, 0 straight ahead (+z) and ±π behind, and gives the angle from the
 * crown, in radians too, at which the shell ends there.
 */
type Rim = (phi: number) => number;

const rad = MathUtils.degToRad;
const onHead = () => HEADW;

/** The lower edge, from degrees ahead, at the sides and behind. */
export function edgeDeg(f: number, s: number, b: number): Rim {
  // Blends by the cosine of the azimuth, so both halves give s at the sides and the edge has no
  // step there. With (82, 99, 103) and phi at 60 degrees, co is 0.5 and the edge lies at 99 - 17 *
  // 0.5 = 90.5 degrees.
  return (phi) => {
    const co = Math.cos(phi);
    return rad(co >= 0 ? s + (f - s) * co : s + (b - s) * -co);
  };
}

/** An ellipsoid down to the rim. */
export interface Dome {
  readonly C: Vector3;
  /**
   * Half axes of the ellipsoid, not a direction.
   */
  readonly R: Vector3; // m
  readonly te: Rim;
  readonly thick: number; // m
  readonly flare?: number; // widens the lowest fifth
  readonly ridge?: number; // m, a crest from front to back
}

/**
 * Maps u to the azimuth, with the back at 0 and 1 and the front at 0.5, and v to the way from
 * crown to rim. The normal is that of the plain ellipsoid, without flare or ridge, and not of unit
 * length: whoever offsets along it must normalize it first.
 */
function dome({ C, R, te, flare = 0, ridge = 0 }: Dome) {
  return (u: number, v: number): SurfacePoint => {
    const phi = 2 * Math.PI * u - Math.PI;
    // Scaling the rim's own angle by v lets the last row follow a wavy edge exactly; at v = 0 the
    // whole row falls together in the crown.
    const d = direction(phi, v * te(phi));
    const k = 1 + flare * smoothstep(0.8, 1, v);
    // The crest is a bell curve across x, down to 37 % at 12 mm from the midline. The factor d.y
    // lets it fade out towards the equator and keeps it off what lies below.
    const rd = ridge * Math.exp(-(((R.x * d.x) / 0.012) ** 2)) * Math.max(0, d.y);
    return {
      p: new Vector3(C.x + R.x * d.x * k, C.y + (R.y + rd) * d.y, C.z + R.z * d.z * k + rd * d.z),
      n: new Vector3(d.x / R.x, d.y / R.y, d.z / R.z),
    };
  };
}

/** Where the inside of a dome ends, in the direction of (x, z). */
export function rimOf(shape: Dome, x: number, z: number): Vector3 {
  const { C, R, thick } = shape;
  // Dividing by the half axes first turns the direction into the ellipsoid's own azimuth; a plain
  // atan2(x, z) would miss the point on an oval. The next line undoes phi = 2πu - π. x counts from
  // the midline, so C.x has to be 0.
  const phi = Math.atan2(x / R.x, (z - C.z) / R.z);
  const { p, n } = dome(shape)(phi / (2 * Math.PI) + 0.5, 1);
  return p.addScaledVector(n.normalize(), -thick);
}

/**
 * A unit vector: theta 0 is up, phi 0 is ahead, phi π/2 is +x.
 */
const direction = (phi: number, theta: number): Vector3 =>
  new Vector3(Math.sin(theta) * Math.sin(phi), Math.cos(theta), Math.sin(theta) * Math.cos(phi));

/**
 * Adds `out` to the half axes, which raises the point by about that much. R is cloned because
 * addScalar works in place and the dome definitions share their vectors. Flare and ridge are left
 * out.
 */
const onDome = (C: Vector3, R: Vector3, phi: number, theta: number, out = 0): Vector3 =>
  direction(phi, theta).multiply(R.clone().addScalar(out)).add(C);

/** Along the circumference, along the meridian, outward. */
function tangentAx(phi: number, theta: number): Axes {
  // Horizontal and at right angles to n whatever theta is, so the cross product has unit length
  // without normalizing; it points up towards the crown.
  const t = new Vector3(Math.cos(phi), 0, -Math.sin(phi));
  const n = direction(phi, theta);
  return [t, new Vector3().crossVectors(n, t), n];
}

/** A lens or its frame: part of an ellipsoid around the face. */
function lensSurface(C: Vector3, RV: Vector3, wide: number, from: number, to: number) {
  // `wide` is in radians and centred straight ahead, `from` and `to` are degrees from the crown. A
  // width of 2.5 reaches 1.25 rad, about 72 degrees, to either side.
  return (u: number, v: number): SurfacePoint => {
    const d = direction((u - 0.5) * wide, rad(from + v * (to - from)));
    return { p: d.clone().multiply(RV).add(C), n: d };
  };
}

/** The translucent part of a helmet: a mesh of its own. */
function lens(surface: (u: number, v: number) => SurfacePoint, columns: number): ArmorPieceDef {
  const ab = new PieceBuilder();
  // The visor material does not read vertex colours and brings its own tint; white just fills the
  // attribute.
  const white = paint(0xffffff);
  ab.shell(columns, 6, surface, 0.003, { color: () => white, inner: white, w: onHead });
  return { geo: ab.geometry(), mat: 'visor' };
}

// ---- hard hat

const HARDHAT: Dome = {
  C: HC,
  R: new Vector3(0.1, 0.119, 0.125), // wide enough for the hair behind
  te: edgeDeg(80, 82, 82),
  thick: 0.004,
  ridge: 0.008,
};

/**
 * Starts on the dome's rim at v = 0 and grows outward to 42 mm ahead, 12 mm at the sides and 20 mm
 * behind, sinking 10 mm on the way. The normal is straight up throughout, so the thickness goes
 * straight down.
 */
function brim(u: number, v: number): SurfacePoint {
  const { R, te } = HARDHAT;
  const phi = 2 * Math.PI * u - Math.PI;
  const [s, co] = [Math.sin(phi), Math.cos(phi)];
  const wide = 0.012 + 0.03 * Math.max(0, co) ** 2 + 0.008 * Math.max(0, -co);
  const out = new Vector3(s * wide * v, -0.004 * v - 0.006 * v * v, co * wide * v);
  return { p: onDome(HC, R, phi, te(phi)).add(out), n: new Vector3(0, 1, 0) };
}

/** Its edge, in the direction of (x, z). */
export const brimOfHardhat = (x: number, z: number): Vector3 =>
  brim(Math.atan2(x / HARDHAT.R.x, z / HARDHAT.R.z) / (2 * Math.PI) + 0.5, 1).p;

export function buildHardhat(): ArmorPieceDef {
  const ab = new PieceBuilder();
  const yellow = paint(0xe2b21c);
  ab.shell(48, 14, dome(HARDHAT), HARDHAT.thick, {
    closedU: true,
    color: () => yellow,
    inner: paint(0x2a2a28),
    w: onHead,
  });
  // As many columns as the dome, so that the vertices of both meet at the same azimuths along the
  // rim.
  ab.shell(48, 3, brim, 0.004, {
    closedU: true,
    color: () => shade(yellow, 0.95),
    inner: shade(yellow, 0.7),
    w: onHead,
  });
  const band = (u: number, v: number): SurfacePoint => {
    const phi = 2 * Math.PI * u - Math.PI;
    const [s, co] = [Math.sin(phi), Math.cos(phi)];
    // Under the shell's rim, over the eyes
    return { p: new Vector3(0.086 * s, 1.696 - 0.016 * v, 0.003 + 0.107 * co), n: new Vector3(s, 0, co) };
  };
  ab.shell(32, 1, band, 0.003, { closedU: true, color: () => paint(0x3b3b3b), w: onHead });
  return { geo: ab.geometry(), mat: 'plastic' };
}

// ---- steel helmet

export const STEEL: Dome = {
  C: new Vector3(0, 1.658, -0.001),
  R: new Vector3(0.104, 0.122, 0.131),
  te: edgeDeg(82, 99, 103),
  thick: 0.0035,
  flare: 0.07,
};

export function buildSteel(): ArmorPieceDef {
  const ab = new PieceBuilder();
  const olive = paint(0x4d533a);
  ab.shell(56, 16, dome(STEEL), STEEL.thick, {
    closedU: true,
    // Mottles the olive between 0.84 and 1 times its brightness, with waves about 70 mm long
    // across and 90 mm from front to back.
    color: (p) => shade(olive, 0.92 + 0.08 * Math.sin(90 * p.x) * Math.sin(70 * p.z)),
    inner: paint(0x2f3127),
    w: onHead,
  });
  const leather = paint(0x5a5235);
  // A strap down either side, mirrored by s, from a beside the head to b near the chin.
  for (const s of [1, -1]) {
    const a = new Vector3(0.092 * s, 1.636, 0.012);
    const b = new Vector3(0.045 * s, 1.538, 0.07);
    const along = b.clone().sub(a);
    // Has to be read before the next line, which normalizes `along` in place.
    const half = along.length() / 2;
    const d = along.normalize();
    const m = new Vector3(s, -0.2, 0.4).normalize();
    const ax: Axes = [d, m, new Vector3().crossVectors(d, m).normalize()];
    ab.box(a.add(b).multiplyScalar(0.5), [half, 0.002, 0.007], ax, leather, HEADW);
  }
  // Joins the lower ends of both straps: its half length of 46 mm just passes their x of 45 mm.
  ab.box(new Vector3(0, 1.534, 0.071), [0.046, 0.002, 0.007], WORLD_AXES, leather, HEADW);
  return { geo: ab.geometry(), mat: 'paint' };
}

// ---- combat helmet

/** Cut free over the ears. */
export const combatRim: Rim = (phi) =>
  edgeDeg(77, 93, 108)(phi) - rad(11) * Math.exp(-(((Math.abs(phi) - 1.6) / 0.38) ** 2));

/**
 * By the ears, at phi 1.6, the notch lifts the edge from about 93 to 82 degrees; ahead and behind
 * it has faded to nothing, which leaves 77 and 108.
 */
export const COMBAT: Dome = {
  C: new Vector3(0, 1.664, 0),
  R: new Vector3(0.104, 0.118, 0.126),
  te: combatRim,
  thick: 0.006,
  flare: 0.02,
};

export function buildCombat(): ArmorPieceDef {
  const ab = new PieceBuilder();
  const [tan, dark] = [paint(0x7f7154), paint(0x2f302b)];
  const { C, R } = COMBAT;
  ab.shell(64, 16, dome(COMBAT), COMBAT.thick, {
    closedU: true,
    color: (p) => (p.y > 1.755 && Math.abs(p.x) < 0.04 ? shade(tan, 0.8) : tan),
    inner: paint(0x2d2b26),
    w: onHead,
  });
  // A block that lies flat on the dome. When `out` equals the half height h[2], its underside
  // rests on the ellipsoid; the small blocks at 1.28 sit 3 mm higher, sunk into the rails below
  // them.
  const fitting = (phi: number, theta: number, out: number, h: [number, number, number]): void => {
    ab.box(onDome(C, R, phi, theta, out), h, tangentAx(phi, theta), dark, HEADW);
  };
  fitting(0, 0.62, 0.008, [0.024, 0.016, 0.008]);
  for (const s of [1, -1]) {
    fitting(1.45 * s, 1.32, 0.005, [0.05, 0.007, 0.005]);
    fitting(1.28 * s, 1.25, 0.009, [0.012, 0.012, 0.006]);
  }
  // 10 to 16 mm outside the dome's half axes, so the lens stands clear of the shell.
  const RV = new Vector3(0.114, 0.134, 0.138);
  // The frame covers the upper edge of the lens: it runs from 68 to 70.5 degrees where the lens
  // begins at 69, and is 2 mm farther out and slightly wider.
  ab.shell(28, 1, lensSurface(C, RV.clone().addScalar(0.002), 2.52, 68, 70.5), 0.006, {
    color: () => dark,
    w: onHead,
  });
  return { geo: ab.geometry(), mat: 'plastic', extra: lens(lensSurface(C, RV, 2.5, 69, 108), 28) };
}

// ---- motorcycle helmet

export const MOTO: Dome = {
  C: new Vector3(0, 1.652, 0.008),
  R: new Vector3(0.128, 0.146, 0.152),
  te: edgeDeg(146, 126, 116),
  thick: 0.012,
  flare: -0.03,
};

/**
 * Undoes the ellipsoid, so that the port can be given in plain angles: about 57 degrees to either
 * side, and 65 to 95 from the crown. The fallback to 1 avoids dividing by zero at the centre, and
 * the clamp keeps rounding from making acos return NaN.
 */
function inPort(p: Vector3): boolean {
  const q = p.clone().sub(MOTO.C).divide(MOTO.R);
  const theta = Math.acos(MathUtils.clamp(q.y / (q.length() || 1), -1, 1));
  return Math.abs(Math.atan2(q.x, q.z)) < 1 && theta > 1.13 && theta < 1.66;
}

export function buildMoto(): ArmorPieceDef {
  const ab = new PieceBuilder();
  const { C, R } = MOTO;
  const [black, red, dark] = [paint(0x1d1e22), paint(0xd2343e), paint(0x3a3b40)];
  ab.shell(64, 22, dome(MOTO), MOTO.thick, {
    closedU: true,
    // Tests the middle of a cell and leaves out whole cells, so the port's outline follows the
    // grid and shifts when the cell counts change.
    skip: (_iu, _iv, mid) => inPort(mid),
    color: (p) => (Math.abs(p.x) < 0.018 && p.y > 1.7 ? red : black),
    inner: paint(0x2b2b2e),
    w: onHead,
  });
  const fitting = (phi: number, theta: number, out: number, h: [number, number, number]): void => {
    ab.box(onDome(C, R, phi, theta, out), h, tangentAx(phi, theta), dark, HEADW);
  };
  // Just outside the port, which ends at 1 rad, and over the side edges of the lens, which ends at
  // 1.06.
  for (const s of [1, -1]) fitting(1.12 * s, 1.4, 0.006, [0.016, 0.016, 0.005]);
  fitting(0, 2.15, 0.004, [0.03, 0.01, 0.004]);
  // The lens is 3 mm thick inward, so 6 mm leaves a gap over the shell. Its 2.12 rad and 62 to 98
  // degrees overlap the port on all four sides; if the port grows, they must grow too.
  const RV = R.clone().addScalar(0.006);
  return { geo: ab.geometry(), mat: 'paint', extra: lens(lensSurface(C, RV, 2.12, 62, 98), 24) };
}
