// rollover-harm.ts: what the ground does to a rolling car: dents, a crushed roof, broken windows, sparks.

import { Quaternion, Vector3 } from 'three';
import { clamp } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import type { Car } from '../car';
import type { Tumble } from '../parts';
import { ground, groundBelow, localPoint } from './rollover-contacts';
import { HIT_PAUSE } from './walls';

const DENTS = 3; // m/s
const CRUSHES = 3.5; // the roof
const BREAKS = 5; // windows
const SCRAPES = 2.5;
const NEAR = 1.3; // m, from a blow to the window that it breaks
const HEADROOM = 0.12; // m by which a roof gives way before it meets heads

const at = new Vector3();
const inwards = new Vector3();
const inverse = new Quaternion();

/**
 * Reads what the substep's `solve` left in `ground`, so it has to run after it. `hitT` spaces out
 * the dents only; scraping goes on in between.
 */
export function hitGround(car: Car, tumble: Tumble, h: number): void {
  const now = car.game.simTime;
  if (ground.hard > DENTS && now >= tumble.hitT) {
    tumble.hitT = now + HIT_PAUSE;
    dent(car, tumble, ground.hard);
  }
  if (ground.scrape > SCRAPES) scrape(car, tumble, h, now);
}

function dent(car: Car, { Q }: Tumble, v: number): void {
  const { stiff, y1 } = car.spec;
  const { x, y, z } = localPoint(car, ground.hardAt, at);
  // The conjugate of Q turns the world's up into the car's frame, the frame in which `localPoint`
  // gives the point.
  inwards.set(0, 1, 0).applyQuaternion(inverse.copy(Q).conjugate());
  car.crash(x, y, z, inwards.x, inwards.y, inwards.z, (0.0036 * v * v) / stiff, 1.15 * v);
  // Tyres and underside end here: only points less than 0.1 m below the roof's height, or above
  // it, harm roof and windows.
  if (y <= y1 - 0.1) return;
  if (v > CRUSHES) car._roofHit(v);
  if (v > BREAKS) breakWindow(car, x, y, z, 40 * v * v);
}

export function crushRoof(car: Car, v: number): void {
  const { y0, y1, stiff } = car.spec;
  const before = car.roofCrush;
  // With `stiff` 1, a blow of 5 m/s adds 0.07 m; from about 8.7 m/s on it stays at 0.2 m.
  const more = clamp(((v - 3) * 0.035) / stiff, 0, 0.2);
  car.roofCrush = Math.min(0.45 * (y1 - y0), before + more);
  // Growth is measured after the cap, so a roof already crushed to 45% of the body's height hurts
  // nobody again.
  if (car.roofCrush - before < 0.01 || car.roofCrush <= HEADROOM) return;
  for (const { c } of car.riders) c._applyImpact(6 + 45 * car.roofCrush + v, c.def.HEAD);
}

/** The nearest window takes a blow of E J. */
function breakWindow(car: Car, x: number, y: number, z: number, E: number): void {
  // Starting at NEAR leaves out windows farther away; -1 then means no blow.
  let nearest = NEAR;
  let window = -1;
  car.spec.windows.forEach(({ o }, i) => {
    const away = Math.hypot(o.x - x, o.y - y, o.z - z);
    if (away >= nearest) return;
    nearest = away;
    window = i;
  });
  if (window >= 0) car._glassBlow(window, uniform(0.2, 0.8), uniform(0.2, 0.8), E);
}

function scrape({ game }: Car, tumble: Tumble, h: number, now: number): void {
  const { V, C } = tumble;
  const v = ground.scrape;
  // Scaled by h, so the rate doesn't hang on the substep's length: at 4 m/s about 12 bursts a
  // second.
  if (chance(3 * h * v)) {
    const { x, y, z } = groundBelow(tumble, ground.scrapeAt, at);
    for (let i = 0; i < 4; i++) {
      const away = (speed: number) => uniform(-1.5, 1.5) - 0.3 * speed;
      const size = uniform(0.012, 0.022);
      const life = uniform(0.08, 0.2);
      game.fire.flames.spawn(x, y + 0.03, z, away(V.x), uniform(0, 2), away(V.z), size, 0, life, 1.6);
    }
  }
  if (now < tumble.scrapeT) return;
  tumble.scrapeT = now + uniform(0.35, 0.65);
  game.audio.clank(Math.min(1, v / 12), C);
}
