// blast.ts: what explosions do to the aircraft.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { LooseItem } from '../../world/loose/loose';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';
import type { Bin, Pane } from '../records';
import { loseLayer } from './glass';

// kPa
const GLASS = { win: 40, ws: 70, two: 90, three: 160 }; // the least for the first layer, then for more
const PANEL = { door: 160, exit: 120 };
const ENGINE = 30;
const SCREEN = 60;
const BIN = { opens: 25, breaks: 120 };
const THING = 5;

const LIDS = { y: 1.85, z: 1.3 }; // m: where the bins' doors hang
const ROUGH = 0.1; // turbulence after a blast in the cabin

type Blast = (d: number) => number;

/**
 * Scratch vectors, overwritten by each part of the blast: use the value before the next set.
 */
const at = new Vector3();
const way = new Vector3();

/** `OP`: kPa at d m. */
export function blast(a: Airbus, centre: Readonly<Vector3>, OP: Blast): void {
  for (const o of a.panesList) if (!o.broken) breakGlass(a, o, OP(o.pc.distanceTo(centre)));
  for (const { o } of a.doorPanels) {
    const P = OP(o.pc.distanceTo(centre));
    // The panel leaves faster the harder it is hit: at 200 kPa 6 + 4 = 10.
    if (!o.broken && P > PANEL[o.kind]) a._blowPanel(o, 6 + 0.02 * P);
  }
  for (const { i } of a.eng) {
    if (i === a._swallows) continue; // it has its share of what blows up in it
    // Measured from the engine's skin, not its middle. The floor of 0.3 m keeps the distance
    // positive for a blast inside.
    const P = OP(Math.max(0.3, a._engPos(i, at).distanceTo(centre) - AB.ENG_R));
    if (P > ENGINE) a.engHit(i, 0.25 * P, 'blast');
  }
  for (const s of a.screens.list) {
    const P = OP(at.set(s.x, s.y, s.z).distanceTo(centre));
    // Strikes a random spot; 100 kPa count as 0.5, and from 300 on it stays at 1.5.
    if (P > SCREEN) a.screens.hit(s, Math.random(), Math.random(), 'blunt', Math.min(1.5, P / 200));
  }
  for (const b of a.bins) shakeBin(b, OP(at.set(b.cx, LIDS.y, b.side * LIDS.z).distanceTo(centre)));
  for (const it of a.loose.list) if (!it.out) throwThing(a, it, centre, OP);
  const { x, z } = centre;
  // Raises the turbulence, but never calms a stronger burst that is already on.
  if (Math.abs(z) < AB.SKIN && x > AB.X0 && x < AB.NOSE) a.turb.burst = Math.max(a.turb.burst, ROUGH);
}

function breakGlass(a: Airbus, o: Pane, P: number): void {
  if (P < GLASS[o.kind]) return;
  // A cabin window (win) at 80 kPa loses one layer, at 100 two and at 170 three.
  const layers = P > GLASS.three ? 3 : P > GLASS.two ? 2 : 1;
  for (let n = 0; n < layers && o.layers > 0; n++) {
    at.copy(o.pc).setY(o.pc.y + uniform(-0.1, 0.1));
    // With 3 layers left this is layer 0, with 1 left layer 2. It must come before loseLayer,
    // which lowers the count.
    a._crack(o, 3 - o.layers, at, 0.2);
    loseLayer(a, o);
  }
}

function shakeBin(b: Bin, P: number): void {
  if (P <= BIN.opens) return;
  b.latch = 0;
  b.vel = 6;
  if (P > BIN.breaks) Object.assign(b, { hp: 0, bent: 0.4 });
}

function throwThing({ loose }: Airbus, it: LooseItem, centre: Readonly<Vector3>, OP: Blast): void {
  const d = way.subVectors(it.p, centre).length();
  const P = OP(Math.max(0.2, d));
  if (P < THING) return;
  const { x, y, z } = it.half;
  // Pressure on the larger upright face, capped at 20 m/s for its mass. A 1 kg cube with half
  // sides of 0.1 m gets 1.6 * 50 * 0.01 = 0.8 N s at 50 kPa.
  const J = Math.min(20 * it.m, 1.6 * P * Math.max(x * y, y * z));
  // Turns way into a push of size J. A thing right at the centre has no direction and only gets
  // the lift of 0.3 J below.
  way.multiplyScalar(J / Math.max(d, 1e-6));
  loose.impulse(it, it.p, way.x, way.y + 0.3 * J, way.z);
}
