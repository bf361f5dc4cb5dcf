// path.ts: the way that somebody crawls: over to another seat, or out through an opening and down to the ground. Every
// stop says where pelvis, chest and feet are by then. It is planned in the world, as the wreck lies, and kept in the car's
// frame.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Car } from '../car';
import { keyAt, type WindowFrame } from '../shell/frames';
import { gapMiddle, isFront } from './openings';
import type { CrawlPath, Exit, Stop } from './records';

const TRUNK = 0.36; // m from the pelvis to the chest
const HATCH = 0.5; // height of an opening's normal, from which it is no wall any more,
const LEVEL = 0.9; // and from which it is a hole in a roof
const UP = new Vector3(0, 1, 0);

const OUT = 5; // the stop at which the legs have come after

type Draft = readonly [pelvis: Vector3, chest: Vector3, feet?: Vector3];

/** `from`: where the pelvis is, in the car's frame. */
export function plan(car: Car, from: Vector3, exit: Exit): CrawlPath {
  if (exit.k === 'seat') return toSeat(from, exit.sl);
  const opening = openingOf(car, exit, from);
  const start = from.clone().applyMatrix4(car.mat);
  const { n } = opening;
  if (n.y <= HATCH) return through(car, rising(start, n), opening);
  if (n.y > LEVEL) return finish(car, [rising(start, UP), ...upAndOver(car, opening)], opening);
  return finish(car, [bowing(start, opening.out), ...overSheetMetal(car, opening)], opening);
}

const rising = (pelvis: Vector3, way: Vector3): Draft => [
  pelvis,
  pelvis.clone().addScaledVector(way, 0.1).addScaledVector(UP, 0.3),
];

/** Head down, or the roof would hold it back. */
const bowing = (pelvis: Vector3, way: Vector3): Draft => [
  pelvis,
  pelvis.clone().addScaledVector(way, 0.22).addScaledVector(UP, 0.25),
];

function toSeat(from: Vector3, sl: { x: number; y: number; z: number }): CrawlPath {
  const to = new Vector3(sl.x, sl.y + 0.17, sl.z - 0.05);
  const over = from
    .clone()
    .lerp(to, 0.5)
    .setY(Math.max(from.y, to.y) + 0.14);
  const bent = new Vector3(0, 0.28, 0.2); // under the roof
  const sits = new Vector3(0, 0.33, -0.05);
  const stops: Draft[] = [
    [from, from.clone().add(sits)],
    [over, over.clone().add(bent)],
    [to, to.clone().add(sits)],
  ];
  return {
    stops: timed(stops),
    long: from.distanceTo(over) + over.distanceTo(to),
    way: new Vector3(),
    plane: 0,
    clear: 1,
    wall: false,
    past: 0,
  };
}

// ---- where it goes through

type Skin = Pick<CrawlPath, 'way' | 'plane' | 'past'>;

interface Opening extends Skin {
  readonly c: Vector3; // in the world
  readonly n: Vector3; // outwards
  readonly out: Vector3; // the level part of that
  readonly lc: Vector3; // the same point in the car's frame
  readonly skin: number; // m of that from the opening
}

const HIP = 0.3; // m over the sill, at most
const SIDEWAYS = 0.35; // m that a body needs to each side

function openingOf(car: Car, exit: Exit & { k: 'door' | 'win' }, from: Vector3): Opening {
  const { spec, mat } = car;
  const door = exit.k === 'door' ? exit.st.d : null;
  const pane: WindowFrame | undefined = exit.k === 'win' ? spec.windows[exit.i] : door?.region;
  const ln = door ? new Vector3(door.sg, 0, 0) : (pane?.Z.clone() ?? new Vector3(1, 0, 0));
  const lc = new Vector3();
  if (exit.k === 'door') {
    const front = isFront(exit.st.d.zc) ? 0.05 : 0; // m: behind the wheel it is narrow
    lc.set(exit.st.d.sg * (spec.cab?.hw ?? 0), spec.y1 / 2 + 0.15, gapMiddle(exit.st) - front);
  } else if (pane) {
    const { o, X, Y, u0, u1, v0, v1 } = pane;
    const wide = Math.max(0, (u1 - u0) / 2 - SIDEWAYS);
    const middle = (u0 + u1) / 2;
    const beside = clamp(from.clone().sub(o).dot(X) - middle, -wide, wide);
    lc.copy(o)
      .addScaledVector(X, middle + beside)
      .addScaledVector(Y, (v0 + v1) / 2);
  }
  const c = lc.clone().applyMatrix4(mat);
  const n = ln.clone().transformDirection(mat);
  if (pane && n.y <= HATCH) sinkToSill(car, pane, c, n);
  const out = new Vector3(n.x, 0, n.z).normalize();
  lc.copy(c).applyMatrix4(car.inv);
  const skin = skinOf(car, pane, lc, ln);
  return { ...skin, c, n, out, lc, skin: skin.plane - lc.dot(skin.way) };
}

/** Nobody climbs higher than needed over the lower edge. */
function sinkToSill(car: Car, { o, X, Y, poly }: WindowFrame, c: Vector3, n: Vector3): void {
  const corner = new Vector3();
  const sill = Math.min(
    ...poly.map(
      ([u, v]) => corner.copy(o).addScaledVector(X, u).addScaledVector(Y, v).applyMatrix4(car.mat).y,
    ),
  );
  const down = UP.clone().addScaledVector(n, -n.y).normalize();
  c.addScaledVector(down, -Math.max(0, c.y - sill - HIP) / Math.max(0.3, down.y));
}

/** Which way a body leaves the car there, and from where on sheet metal lies behind it. */
function skinOf({ spec }: Car, pane: WindowFrame | undefined, lc: Vector3, ln: Vector3): Skin {
  const wall = spec.wid / 2 - (spec.cabin ? 0.06 : 0); // as its collider stands there
  if (Math.abs(ln.x) > 0.5) {
    return { way: new Vector3(Math.sign(ln.x), 0, 0), plane: wall - 0.03, past: Number.POSITIVE_INFINITY };
  }
  const foot = pane ? Math.abs(pane.o.z) + Math.abs(pane.Y.z) * pane.v1 : Number.POSITIVE_INFINITY;
  return { way: ln, plane: lc.dot(ln) + 0.04, past: foot };
}

// ---- head first out of an opening in a wall

function through(car: Car, first: Draft, opening: Opening): CrawlPath {
  const { c, out, skin } = opening;
  const ground = groundUnder(car, c.clone().addScaledVector(out, skin + 0.8));
  const at = (away: number, y: number) =>
    c
      .clone()
      .addScaledVector(out, away)
      .setY(Math.max(ground + 0.2, y));
  const hips: Draft[] = [
    first,
    [at(-0.35, c.y - 0.03), at(0, c.y + 0.04)],
    [at(0, c.y + 0.04), at(TRUNK, c.y), at(-0.75, c.y - 0.15)],
  ];
  if (c.y - ground > HIGH) return finish(car, [...hips, ...swingDown(at, c.y, skin, ground)], opening);
  const headFirst: Draft[] = [
    [at(skin + 0.2, c.y + 0.02), at(skin + 0.47, c.y - 0.22), at(-0.5, c.y)],
    [at(skin + 0.5, c.y - 0.15), at(skin + 0.74, c.y - 0.43), at(-0.25, c.y + 0.08)],
    [at(skin + 0.8, c.y - 0.45), at(skin + 1.05, c.y - 0.75), at(0, c.y + 0.06)],
    [at(skin + 1.05, ground + 0.25), at(skin + 1.4, ground), at(skin + 0.25, c.y - 0.1)],
  ];
  return finish(car, [...hips, ...headFirst], opening, OUT + 1);
}

const HIGH = 1.3; // m over the ground, from where nobody drops on their head

/** The legs come after, swing down, and land first. */
const swingDown = (
  at: (away: number, y: number) => Vector3,
  y: number,
  skin: number,
  ground: number,
): Draft[] => [
  [at(skin + 0.2, y + 0.02), at(skin + 0.54, y - 0.08), at(-0.5, y)],
  [at(skin + 0.45, y - 0.05), at(skin + 0.8, y - 0.08), at(-0.15, y + 0.06)],
  [at(skin + 0.6, y - 0.15), at(skin + 0.88, y + 0.06), at(skin + 0.1, y)],
  [at(skin + 0.5, ground + 0.9), at(skin + 0.55, ground + 1.26), at(skin + 0.45, ground)],
];

// ---- out of an opening that faces the sky, along the sheet metal, and down over its nearest edge with the feet first

const LIES = 0.17; // m, of a pelvis over the sheet metal
const DOOR_BEHIND = -1; // the leaf of an open door stands at its front

/** Of a car on its side: first the head, then the rest. */
function upAndOver(car: Car, { c, lc, way, skin }: Opening): Draft[] {
  const { d, edge } = nearestEdge(car, lc, way);
  const top = c.y + skin + LIES;
  const back = new Vector3(0, 0, DOOR_BEHIND).transformDirection(car.mat).setY(0).normalize();
  const at = (away: number, y: number) => c.clone().addScaledVector(back, away).setY(y);
  const lying = at(0.8, top);
  return [
    [at(0, c.y - 0.5), at(0, c.y - 0.15)],
    [at(0, c.y), at(0.05, c.y + TRUNK)],
    [at(0.05, top + 0.05), at(0.35, top + 0.2)],
    [at(0.45, top), at(0.8, top + 0.05), at(-0.2, c.y + skin)],
    [lying, at(1.14, top + 0.03), at(0.15, top)],
    ...overEdge(car, lying, d, edge, top),
  ];
}

/** The windscreen or rear window of a car on its wheels. */
function overSheetMetal(car: Car, { c, out, lc, way }: Opening): Draft[] {
  const { spec, mat, pos } = car;
  const side = lc.x < 0 ? -1 : 1;
  const ahead = Math.sign(way.z);
  const foot = Math.max(keyAt(spec.keys, lc.z + 0.3 * ahead)[4], keyAt(spec.keys, lc.z + 0.95 * ahead)[4]);
  const top = pos.y + foot + LIES;
  const at = (away: number, y: number) => c.clone().addScaledVector(out, away).setY(y);
  const lying = at(0.95, top);
  const off = new Vector3(side, 0, 0).transformDirection(mat).setY(0).normalize();
  return [
    [at(-0.62, c.y - 0.42), at(-0.28, c.y - 0.28)],
    [at(-0.3, c.y - 0.15), at(0.06, c.y - 0.02)],
    [at(0.05, c.y + 0.06), at(0.4, top + 0.1), at(-0.7, c.y - 0.2)],
    [at(0.5, top + 0.05), at(0.86, top + 0.05), at(-0.3, c.y + 0.05)],
    [lying, at(1.3, top + 0.05), at(0.2, c.y + 0.05)],
    ...overEdge(car, lying, off, spec.wid / 2 - side * lc.x, top),
  ];
}

/** `top`: height of the pelvis that lies on the surface; `edge`: m to its edge, along d. */
function overEdge(car: Car, lying: Vector3, d: Vector3, edge: number, top: number): Draft[] {
  const ground = groundUnder(car, lying.clone().addScaledVector(d, edge + 0.4));
  const at = (away: number, y: number) => lying.clone().addScaledVector(d, away).setY(y);
  const beyond = edge + 0.25;
  const half = Math.max(ground + 0.75, top - 0.5);
  return [
    [at(edge - 0.05, top), at(edge - 0.2, top + TRUNK - 0.05), at(beyond + 0.2, top - 0.25)],
    [at(beyond, half), at(edge + 0.05, half + TRUNK), at(beyond + 0.1, Math.max(ground, half - 0.8))],
    [at(beyond + 0.1, ground + 0.5), at(beyond, ground + 0.85), at(beyond + 0.2, ground)],
  ];
}

interface Edge {
  readonly d: Vector3; // level, in the world
  readonly edge: number; // m
}

/** Of the car's six faces, those that are upright walls now and not behind the opening. */
function nearestEdge(car: Car, lc: Vector3, ln: Vector3): Edge {
  const { spec, ext, mat, game } = car;
  const ways: readonly (readonly [x: number, y: number, z: number, far: number])[] = [
    [1, 0, 0, spec.wid / 2 - lc.x],
    [-1, 0, 0, spec.wid / 2 + lc.x],
    [0, 1, 0, spec.y1 - lc.y],
    [0, -1, 0, lc.y - spec.y0 + 0.4], // over wheels and axles
    [0, 0, 1, ext.f - lc.z],
    [0, 0, -1, ext.b + lc.z],
  ];
  const start = lc.clone().applyMatrix4(mat);
  let best: Edge = { d: new Vector3(1, 0, 0), edge: 1 };
  let least = Number.POSITIVE_INFINITY;
  for (const [x, y, z, far] of ways) {
    const d = new Vector3(x, y, z);
    if (Math.abs(d.dot(ln)) > 0.7 || d.dot(ln) < -0.3) continue;
    d.transformDirection(mat);
    if (Math.abs(d.y) > 0.5) continue;
    d.setY(0).normalize();
    const walled =
      game.world.raycast(start.x, start.y + 0.3, start.z, d.x, 0, d.z, far + 0.7, wall) < far + 0.7;
    const cost = far + (walled ? 5 : 0);
    if (cost >= least) continue;
    least = cost;
    best = { d, edge: Math.max(0.2, far) };
  }
  return best;
}

// ---- putting it together

function groundUnder({ game }: Car, { x, y, z }: Vector3): number {
  const ground = game.world.groundAt(x, z, y);
  return Number.isFinite(ground) ? ground : y - 1;
}

function finish(car: Car, stops: readonly Draft[], { n, way, plane, past }: Opening, free = OUT): CrawlPath {
  const local = (p: Vector3 | undefined) => p?.clone().applyMatrix4(car.inv);
  let long = 0;
  for (let i = 1; i < stops.length; i++) long += stops[i][0].distanceTo(stops[i - 1][0]);
  const kept = stops.map(([pelvis, chest, feet]): Draft => {
    const p = local(pelvis) ?? pelvis;
    return feet ? [p, local(chest) ?? chest, local(feet) ?? feet] : [p, local(chest) ?? chest];
  });
  const made = timed(kept);
  return {
    stops: made,
    long,
    way,
    plane,
    past,
    clear: made[free].at,
    wall: n.y <= HATCH,
  };
}

const LEAST = 0.15; // m: a turn on the spot takes time, too
const DROPS = 0.5; // x the time of the last stretch

function timed(stops: readonly Draft[]): Stop[] {
  const legs = stops.map(([p, chest], i) => {
    if (i === 0) return 0;
    const [was, chestWas] = stops[i - 1];
    const far = Math.max(LEAST, p.distanceTo(was), 0.7 * chest.distanceTo(chestWas));
    return i > OUT ? DROPS * far : far;
  });
  const sum = legs.reduce((a, b) => a + b, 0);
  let so = 0;
  return stops.map(([pelvis, chest, feet], i) => {
    so += legs[i];
    return { at: so / sum, pelvis, chest, feet: feet ?? null };
  });
}

const a = new Vector3();
const wall = new Vector3();

/** Where pelvis, chest or feet are at the share u of the way; false: nowhere in particular. */
export function along(path: CrawlPath, u: number, part: 'pelvis' | 'chest' | 'feet', out: Vector3): boolean {
  const { stops } = path;
  let i = 1;
  while (i < stops.length - 1 && stops[i].at < u) i++;
  const from = stops[i - 1];
  const to = stops[i];
  const k = clamp((u - from.at) / (to.at - from.at), 0, 1);
  const start = from[part] ?? to[part];
  const end = to[part];
  if (!start || !end) return false;
  out.copy(start).lerp(a.copy(end), k);
  return true;
}
