// cabin.ts: the pressure in the cabin, and how it is lost. Pressures in kPa.

import { Vector3 } from 'three';
import { rootOf } from '../../body/creature/points';
import { isPerson } from '../../body/human/person';
import { clamp, clamp01 } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';
import { altOfP, pres, rho } from '../flight/atmosphere';
import { flows } from '../forces/suction';
import { terrify } from '../people/fear';
import type { Breach } from '../records';
import { V_CRZ } from '../state';

const VOLUME = 290; // m3
const SCHEDULE = { share: 0.22, most: 2440 }; // of the flight's height, and m: the height that the cabin is held at
const PACKS = { rate: 0.08, out: -0.4, in: 0.06 }; // 1/s and kPa/s: holes of bullets they make up for, no window
const DISCHARGE = 0.6; // of a hole's area
const OUTFLOW = (DISCHARGE * 300) / VOLUME; // 1/(m2 s)
const SOUND = 330; // m/s
const DOOR = 1.5; // m2
const BURSTS = 1.2; // kPa/s
const MASKS_FALL = 4270; // m, 14,000 ft
const THIN = 3000; // m

const chime = new Vector3(0, 2, 0);
const root = new Vector3();

/** Once a frame of dt s of world time. */
export function cabin(a: Airbus, dt: number): void {
  const { cab } = a;
  const before = cab.P;
  breathe(a, dt);
  flow(a);
  if (a.decompT >= 0) a.decompT += dt;
  else if ((before - cab.P) / dt > BURSTS) a._decompStart();
  watchHeight(a, dt);
}

/** Packs hold the pressure against what leaks. */
function breathe({ cab, alt }: Airbus, dt: number): void {
  const outside = pres(alt);
  const area = cab.holes.reduce((sum, hole) => sum + hole.area, cab.leak);
  const held = Math.max(outside, pres(clamp(SCHEDULE.share * alt, 0, SCHEDULE.most)));
  const packs = clamp(PACKS.rate * (held - cab.P), PACKS.out, PACKS.in);
  cab.P += (packs - (cab.P - outside) * area * OUTFLOW) * dt;
  if (cab.P < outside) cab.P += (outside - cab.P) * Math.min(1, dt * (0.2 + 4 * area));
  const was = cab.alt;
  cab.alt = altOfP(cab.P);
  cab.vs += ((cab.alt - was) / dt - cab.vs) * Math.min(1, 2 * dt);
}

function flow(a: Airbus): void {
  const { cab, V } = a;
  const over = Math.max(0, cab.P - pres(a.alt));
  const jet = over > 0.05 ? Math.min(SOUND, Math.sqrt((2 * over * 1000) / rho(cab.alt))) : 0; // m/s
  let total = 0; // m3/s
  let howl = 0;
  for (const hole of cab.holes) {
    draw(hole, jet, V);
    total += hole.Q;
    howl += (hole.area * V) / V_CRZ;
  }
  a._pullOn = cab.holes.some(flows);
  cab.flow = Math.min(1.2, total / 60);
  cab.howl = Math.min(1, 2.2 * howl);
}

/** As long as the pressures differ it pulls hard; the wind that sweeps past it pulls a little for good. */
function draw(hole: Breach, jet: number, V: number): void {
  const big = Math.min(1, Math.sqrt(hole.area / DOOR));
  hole.uH = jet;
  hole.Q = DISCHARGE * hole.area * jet;
  hole.pull = Math.min(1, jet / 150) * (0.35 + 0.65 * big) + 0.12 * big * clamp01(V / 200);
  hole.r0 = 0.7 + 1.3 * big;
}

function watchHeight(a: Airbus, dt: number): void {
  const { alt } = a.cab;
  if (a.masks) a.masksT += dt;
  else if (alt > MASKS_FALL) {
    a.masks = true;
    a.masksT = 0;
    a.snd.seatbelt(chime);
  }
  if (alt <= THIN) a.cabHighT = -1;
  else a.cabHighT = a.cabHighT < 0 ? 0 : a.cabHighT + dt;
}

// ---- the moment when the air bursts out

export function decompStart(a: Airbus): void {
  const [first] = a.cab.holes;
  if (!first) return;
  a.decompT = 0;
  a.fog = a.dim = 1;
  a.flicker = 1.5;
  a.turb.burst = Math.max(a.turb.burst, 0.45);
  for (const c of a.game.creatures) {
    rootOf(c, root);
    for (const { p, area } of a.cab.holes) {
      if (root.distanceTo(p) < 1.2 + 1.5 * area) c.phys.concuss = Math.max(c.phys.concuss, uniform(0.6, 1));
    }
    if (isPerson(c)) terrify(c, first.p);
  }
  for (const b of a.bins) {
    if (Math.abs(b.cx - first.p.x) > 3 && !chance(0.2)) continue;
    b.latch = 0;
    b.vel = 4;
  }
  whiten(a);
  const { audio, camera, player } = a.game;
  audio.boom(first.p.distanceTo(camera.position), first.p, { size: 0.5 });
  player.addShake(1.2);
}

/** The damp air of the cabin turns into fog. */
function whiten({ mist }: Airbus): void {
  for (let n = 0; n < 120; n++) {
    const [x, y, z] = [uniform(AB.X0, AB.X1), uniform(0.3, 2.1), uniform(-1.6, 1.6)];
    const [vx, vy, vz] = [uniform(-0.25, 0.25), uniform(-0.15, 0.15), uniform(-0.25, 0.25)];
    mist.spawn(x, y, z, vx, vy, vz, uniform(1, 2), 0.4, uniform(5, 11), 1);
  }
}
