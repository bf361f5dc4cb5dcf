// thrown.ts: grenades and other thrown things in the air outside.

import { Vector3 } from 'three';
import type { LiveThrowable } from '../../weapons/thrown/kinds';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';
import { rho } from '../flight/atmosphere';
import { intakeOn } from './ingestion';

const DRAG = 0.004; // m2/kg
const EXPLODES: readonly string[] = ['frag', 'c4', 'molotov'];
const SWALLOWED = 1.2; // m ahead of the engine's middle: there it goes off
const GONE = { x: -120, y: -200 }; // m

const seen = new WeakMap<LiveThrowable, Vector3>(); // where each was in the last frame
const from = new Vector3();

/** Once a frame of dt s of world time. */
export function outsideObjects(a: Airbus, dt: number): void {
  const { grenades } = a.game;
  if (!grenades) return;
  const air = rho(a.alt);
  for (const g of [...grenades.live]) {
    if (g.stuck || Math.abs(g.p.z) < AB.SKIN + 0.05) {
      seen.delete(g);
      continue;
    }
    const last = seen.get(g);
    from.copy(last ?? g.p);
    if (last) last.copy(g.p);
    else seen.set(g, g.p.clone());
    const wind = -a.V - g.v.x;
    g.v.x += wind * Math.min(1, air * DRAG * (Math.abs(wind) + 1) * dt);
    const i = intakeOn(a, from, g.p);
    if (i >= 0) swallow(a, g, i);
    else if (g.p.x < GONE.x || g.p.y < GONE.y) grenades._remove(g);
  }
}

function swallow(a: Airbus, g: LiveThrowable, i: number): void {
  const { grenades } = a.game;
  if (!EXPLODES.includes(g.kind)) {
    grenades._remove(g);
    return;
  }
  const { x, y, z } = AB.ENG[i];
  g.p.set(x + SWALLOWED, y, z);
  a._swallows = i;
  grenades._detonate(g);
  a._swallows = -1;
  a.engHit(i, g.kind === 'c4' ? 120 : 45, 'ingest');
}
