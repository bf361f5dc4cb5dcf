// setting-off.ts: how thrown and dropped things go off: by their fuse, a bullet, another blast or the remote control.

import type { Vector3 } from 'three';
import { uniform } from '../../core/random';
import { leaveMachine } from '../projectile-way';
import { glBurst } from '../under-barrel/burst';
import type { GrenadeTool } from './grenade-tool';
import type { LiveThrowable } from './kinds';

const C4 = { tnt: 0.75, frags: 60 }; // no case: only a little debris

/** It leaves the list first: its own blast must not find it. */
export function detonate(tool: GrenadeTool, g: LiveThrowable): void {
  const { game } = tool;
  const p = g.p.clone();
  leaveMachine(game, p);
  if (g.kind === 'c4' && g.bombSite) game.audio.smp('bomb_ee_02', { gain: 1, jit: 0, send: 0.05 });
  if (g.kind === 'molotov') {
    tool._shatter(g);
    return;
  }
  tool._remove(g);
  if (g.kind === 'flash') tool._flashbang(p);
  else if (g.kind === 'frag') game.explode(p, g.custom ?? {});
  else if (g.kind === 'c4') game.explode(p, C4);
  else if (g.kind === 'gl40') glBurst(game, p, g.glType);
}

// ---- other blasts

const ABOUT_TO = 0.2; // s: what goes off so soon is left alone

/** What sets each off, kPa, and how soon it follows, s. What was thrown live keeps its own fuse. */
const SHAKEN: Partial<Record<LiveThrowable['kind'], { kPa: number; from: number; to: number }>> = {
  c4: { kPa: 300, from: 0.02, to: 0.07 },
  frag: { kPa: 400, from: 0.02, to: 0.08 },
  molotov: { kPa: 120, from: 0.01, to: 0.04 },
  gl40: { kPa: 500, from: 0.02, to: 0.08 },
};

export function shake({ live }: GrenadeTool, centre: Readonly<Vector3>, OP: (d: number) => number): void {
  for (const g of live) {
    const by = g.inert || g.kind === 'c4' ? SHAKEN[g.kind] : undefined;
    if (!by || g.fuse < ABOUT_TO || OP(g.p.distanceTo(centre)) <= by.kPa) continue;
    g.fuse = uniform(by.from, by.to);
    g.inert = false;
  }
}

// ---- bullets

export interface ThrowableHit {
  g: LiveThrowable;
  t: number; // m
  glass: boolean; // the bullet flies on
}

const FRAG_R = 0.05; // m
const OTHER_R = 0.06;

export function rayC4(
  { live }: GrenadeTool,
  o: Readonly<Vector3>,
  d: Readonly<Vector3>,
  maxT: number,
): ThrowableHit | null {
  let first: ThrowableHit | null = null;
  for (const g of live) {
    if (g.kind !== 'c4' && !(g.inert && (g.kind === 'frag' || g.kind === 'molotov'))) continue;
    const [x, y, z] = [g.p.x - o.x, g.p.y - o.y, g.p.z - o.z];
    const t = x * d.x + y * d.y + z * d.z;
    const r = g.kind === 'frag' ? FRAG_R : OTHER_R;
    if (t < 0 || t > (first?.t ?? maxT) || x * x + y * y + z * z - t * t > r * r) continue;
    first = { g, t, glass: g.kind === 'molotov' };
  }
  return first;
}

export function shotC4(g: LiveThrowable): void {
  g.fuse = Math.min(g.fuse, g.kind === 'molotov' ? 0 : uniform(0.015, 0.045));
  g.inert = false;
}

// ---- the remote control

const FIRST = 0.06; // s
const NEXT = 0.045;

/** Charges that count down already keep their time. */
export function detonateC4({ live, game }: GrenadeTool): number {
  let armed = 0;
  for (const g of live) {
    if (g.kind !== 'c4' || g.fuse !== Number.POSITIVE_INFINITY) continue;
    g.fuse = FIRST + NEXT * armed;
    armed++;
  }
  if (armed > 0) game.audio.click(0.5);
  return armed;
}
