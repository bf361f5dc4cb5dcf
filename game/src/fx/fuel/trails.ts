// trails.ts: spots of fuel on the ground: one alone is a pool, and those that a leaking vehicle lays hang together as a
// trail. They spread, dry up and are wiped away.

import { approach, FRACTION, flat } from '../../core/maths';
import type { FuelPuddles } from './fuel-puddles';

export interface FuelNode {
  x: number; // m
  y: number; // of the ground
  z: number;
  L: number; // litres
  r: number; // m, radius of its pool
  w: number; // m, half the width of the trail there
  seg: number; // m of trail that it stands for; 0 on no trail
  prev: FuelNode | null;
  next: FuelNode | null;
  hits: number; // bullets that struck it,
  readonly need: number; // and how many light it
  igAt: number; // s of world time: when fire gets there; -1 never
  drawn: number; // m, r + w as it was last drawn
}

export const MAXN = 320;

const FIRST = 0.03; // m, of a fresh drop
const LEVEL = 0.15; // m by which the ground may differ under one pool,
const STEP = 0.2; // and along a trail
const TORN = 1.5; // m between two drips of one trail, at most

/** m, of a pool of so many litres. */
const radiusOf = (L: number): number => Math.min(2.4, 0.12 + 0.42 * Math.sqrt(L));

/** m, half the width of a trail with so many litres on `seg` m. */
const widthOf = (L: number, seg: number): number =>
  Math.min(0.35, 0.02 + 0.45 * Math.sqrt(L / Math.max(0.12, seg)));

/** m from its middle to which it burns, wets and is struck. */
export const reachOf = ({ r, w }: FuelNode): number => Math.max(r, w);

export const isPool = ({ r, w, seg }: FuelNode): boolean => seg === 0 || r > 1.3 * w;

export function add(fuel: FuelPuddles, x: number, y: number, z: number, L: number): FuelNode | null {
  if (L <= 0) return null;
  fuel.changed = true;
  for (const node of fuel.list) {
    if (Math.abs(node.y - y) > LEVEL) continue;
    if (flat(node.x - x, node.z - z) > 0.75 * reachOf(node) + 0.08) continue;
    const k = L / (node.L + L) / 2; // it runs in from its side
    node.x += k * (x - node.x);
    node.z += k * (z - node.z);
    node.L += L;
    return node;
  }
  return lay(fuel, x, y, z, L);
}

export function drip(
  fuel: FuelPuddles,
  x: number,
  y: number,
  z: number,
  L: number,
  link: FuelNode | null,
): FuelNode | null {
  if (L <= 0) return link;
  if (!link || Math.abs(link.y - y) > STEP || !fuel.list.includes(link)) return add(fuel, x, y, z, L);
  const d = flat(link.x - x, link.z - z);
  if (d < Math.max(0.1, 0.8 * link.w)) {
    link.L += L;
    return link;
  }
  if (d >= TORN) return add(fuel, x, y, z, L);
  const node = lay(fuel, x, y, z, L, link);
  node.prev = link;
  link.next = node;
  node.seg = d;
  if (link.seg === 0) link.seg = d; // a pool no more, but the beginning of a trail
  return node;
}

/** With the list full, the driest one goes, but never the one that this is to follow. */
function lay(
  fuel: FuelPuddles,
  x: number,
  y: number,
  z: number,
  L: number,
  follows: FuelNode | null = null,
): FuelNode {
  const { list } = fuel;
  if (list.length >= MAXN) remove(fuel, driest(list, follows));
  const need = 2 + Math.floor(3 * Math.random());
  const node: FuelNode = {
    x,
    y,
    z,
    L,
    r: FIRST,
    w: FIRST,
    seg: FRACTION,
    prev: null,
    next: null,
    hits: 0,
    need,
    igAt: -1,
    drawn: FRACTION,
  };
  list.push(node);
  fuel.changed = true;
  return node;
}

function driest(list: readonly FuelNode[], but: FuelNode | null): number {
  let found = list[0] === but ? 1 : 0;
  for (let i = found + 1; i < list.length; i++) {
    if (list[i].L < list[found].L && list[i] !== but) found = i;
  }
  return found;
}

/** The trail splits there. */
export function remove(fuel: FuelPuddles, i: number): void {
  const [gone] = fuel.list.splice(i, 1);
  for (const node of fuel.list) {
    if (node.prev === gone) node.prev = null; // also where a second trail began on it
    if (node.next === gone) node.next = null;
  }
  fuel.changed = true;
}

const MOP_HEIGHT = 0.3; // m
const WIPED = 0.004; // litres that a mop leaves nothing of

export function wipe(fuel: FuelPuddles, x: number, y: number, z: number, R: number, str: number): number {
  const { list } = fuel;
  let reached = 0;
  for (let i = list.length - 1; i >= 0; i--) {
    const node = list[i];
    if (Math.abs(node.y - y) > MOP_HEIGHT || flat(node.x - x, node.z - z) > R + reachOf(node) / 2) continue;
    reached++;
    node.L *= 1 - 0.6 * str;
    node.r = Math.min(node.r, radiusOf(node.L));
    if (node.L < WIPED) remove(fuel, i);
  }
  if (reached > 0) fuel.changed = true;
  return reached;
}

const DRYING = 0.006; // 1/s: a third in a minute
const DRY = 0.0008; // litres
const MOVES_BY = 0.002; // m: less of a change is not worth it

export function spread(fuel: FuelPuddles, dt: number): void {
  const { list } = fuel;
  const keep = 1 - DRYING * dt;
  for (let i = list.length - 1; i >= 0; i--) {
    const node = list[i];
    const pool = radiusOf(node.L);
    const width = node.seg > 0 ? widthOf(node.L, node.seg) : pool;
    const radius = node.seg === 0 ? pool : node.L > 0.12 ? Math.max(width, 0.9 * pool) : width;
    const wider = width - node.w;
    if (Math.abs(wider) > MOVES_BY) node.w += wider * approach(3, dt);
    if (node.r < radius) node.r = Math.min(radius, node.r + dt * (0.25 + 1.5 * (radius - node.r)));
    else if (!isPool(node)) node.r = Math.max(radius, Math.min(node.r, node.w)); // dries with its trail, not to a pool
    if (Math.abs(node.r + node.w - node.drawn) > MOVES_BY) fuel.changed = true;
    node.L *= keep;
    if (node.L < DRY) remove(fuel, i);
  }
}
