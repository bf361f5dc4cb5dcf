// trail.ts: the flames and the smoke behind an engine. The wind takes them astern: sprites come to rest in the air of the
// game, so they begin fast and flames live shortly.

import { chance, uniform } from '../../core/random';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';
import type { Engine } from '../records';

const WRECK = 0.5; // least strength of the fire in one
const MOST = 8; // flames in a frame

/** A fire's, in a frame of dt s. */
export function engFx({ flame, smoke }: Airbus, { i, fire, state }: Engine, dt: number): void {
  const k = state === 'destroyed' ? Math.max(WRECK, fire) : fire;
  const { x, y, z } = AB.ENG[i];
  for (let n = Math.min(MOST, Math.floor(336 * k * dt + Math.random())); n > 0; n--) {
    const r = uniform(0, 0.55);
    const angle = uniform(0, 2 * Math.PI);
    const [py, pz] = [y + r * Math.sin(angle), z + r * Math.cos(angle)];
    const [vx, vy, vz] = [uniform(-160, -70), uniform(-1.5, 1.5), uniform(-1.5, 1.5)];
    const px = x - uniform(2, 2.5) - vx * dt; // they fly on before they are drawn
    flame.spawn(px, py, pz, vx, vy, vz, 0.8 + 0.9 * k, 3.5, uniform(0.18, 0.4), 1.25);
  }
  if (!chance(40 * k * dt)) return;
  const [py, pz] = [y + uniform(-0.25, 0.25), z + uniform(-0.25, 0.25)];
  const [vx, vy, vz] = [uniform(-180, -120), uniform(-1.5, 1.5), uniform(-1.5, 1.5)];
  smoke.spawn(x - 2.6, py, pz, vx, vy, vz, 1.6, 7, uniform(2.5, 4.5), 1);
}

/** One thin puff. */
export function oilSmoke({ smoke }: Airbus, i: number): void {
  const { x, y, z } = AB.ENG[i];
  const [py, pz] = [y + uniform(-0.2, 0.2), z + uniform(-0.2, 0.2)];
  smoke.spawn(
    x - 2.4,
    py,
    pz,
    uniform(-160, -110),
    uniform(-1, 1),
    uniform(-1, 1),
    0.9,
    5,
    uniform(1.6, 2.6),
    0.5,
  );
}

export function explodes({ flame }: Airbus, i: number): void {
  const { x, y, z } = AB.ENG[i];
  for (let n = 0; n < 40; n++) {
    const [px, py, pz] = [x + uniform(-1, 1), y + uniform(-1, 1), z + uniform(-1, 1)];
    const [vx, vy, vz] = [uniform(-80, -20), uniform(-5, 5), uniform(-5, 5)];
    flame.spawn(px, py, pz, vx, vy, vz, 1.2, 4, uniform(0.5, 1), 1.4);
  }
}
