// root-motion.ts: the point on the ground that the gait builds its pose over. It follows the mind's wish and the
// ground, and after physics the real pelvis: so a pushed body makes catch-up steps.

import { approach, clamp, flat, wrapPi } from '../../core/maths';
import { physicsTime } from '../../core/physics-time';
import { S } from '../../core/settings';
import { LONG, P } from '../skeleton/particles';
import type { Human } from './human';

const DROP_MAX = 1.5; // m, deepest drop that a walker jumps down
export const DROP_STEP = 0.45; // m, deepest that a walker steps down
const ROUNDING = 1e-4; // m: heights are kept in 32 bits, and a chair of exactly a step's height is no step
const EASES_OUT = 1.2; // m/s
const G = 9.8; // m/s2
const LONG_FRAME = 0.025; // s

export function moveRoot(h: Human, dt: number): void {
  const { mode } = h.loco;
  if (mode === 'stand') walk(h, dt);
  else if (mode === 'crawl' || mode === 'scoot') steerCrawl(h, dt);
}

function walk(h: Human, dt: number): void {
  const { loco, world } = h;
  const { root, vel } = loco;
  accelerate(h, dt);
  const x = root.x;
  const z = root.z;
  root.x += vel.x * dt;
  root.z += vel.z * dt;
  const wayX = root.x;
  const wayZ = root.z;
  if (meetsSomething(h)) {
    easeOut(h, wayX, wayZ, dt);
    const rate = 1 / Math.max(dt, 0.0001);
    vel.x = (vel.x + (root.x - x) * rate) / 2;
    vel.z = (vel.z + (root.z - z) * rate) / 2;
  }

  const ground = world.footingAt(root.x, root.z, root.y + 0.4);
  const drop = root.y - ground;
  const jumps = h._dropV > 0;
  if (!jumps && (drop > DROP_MAX || (drop > DROP_STEP && world.inHole(root.x, root.z)))) {
    // The root stays at the edge, the body goes over it.
    root.x = x;
    root.z = z;
    vel.multiplyScalar(0.5);
    h.setState('fallen');
    return;
  }
  if (jumps || drop > DROP_STEP) {
    const falls = physicsTime(dt);
    h._dropV += G * falls;
    root.y -= h._dropV * falls;
    if (root.y <= ground) land(h, ground);
  } else root.y += clamp(-drop, -1.6 * dt, 2.2 * dt);
  loco.airT = h._dropV > 0 ? h._dropV / G : leavesEdge(h) ? TAKES_OFF : 0;

  turn(h, dt);
  if ((h._frame + h.id) % 2 === 0 || dt > LONG_FRAME) h._bump(); // whoever runs into others is at them for several frames
}

const LANDS = { speed: 0.7, runs: 0.3 }; // shares that are left

/** Legs that have to take up the landing need a foot on the ground all the time: for a moment nobody runs on. */
function land(h: Human, ground: number): void {
  const { loco } = h;
  loco.root.y = ground;
  h._dropV = 0;
  h._landedT = h.time;
  loco.vel.multiplyScalar(LANDS.speed);
  loco._runB = Math.min(loco._runB, LANDS.runs);
}

const TAKES_OFF = 1e-4; // s in the air

/** A runner's last step off a wall would come down beside it. */
function leavesEdge({ loco: { root, vel }, world }: Human): boolean {
  if (flat(vel.x, vel.z) < RUNS) return false;
  const ground = world.footingAt(root.x + LAST_STEP * vel.x, root.z + LAST_STEP * vel.z, root.y + CLIMBS);
  return root.y - ground > DROP_STEP;
}

const RUNS = 2.2; // m/s
const LAST_STEP = 0.1; // s
const CLIMBS = 1; // m in that time, up a stair: higher ground is no edge

const FREE = { frames: 4, way: 0.05 }; // m

/** Pushes the root out of what is in its way. Who met nothing isn't asked again for some frames or 5 cm. */
function meetsSomething({ loco, possessed, world }: Human): boolean {
  const { root } = loco;
  const way = Math.abs(root.x - loco._freeX) + Math.abs(root.z - loco._freeZ);
  if (loco._free > 0 && way < FREE.way) {
    loco._free--;
    return false;
  }
  const met = world.pushCircle(root, 0.24, root.y + DROP_STEP - ROUNDING, !possessed);
  loco._free = met ? 0 : FREE.frames - 1;
  loco._freeX = root.x;
  loco._freeZ = root.z;
  return met;
}

/** Whoever has just got up stands close before the seat: it is walked off it, not thrown. */
function easeOut({ loco }: Human, wayX: number, wayZ: number, dt: number): void {
  const { root, vel } = loco;
  const dx = root.x - wayX;
  const dz = root.z - wayZ;
  const d = Math.max(1e-6, flat(dx, dz));
  const goesOut = (vel.x * dx + vel.z * dz) / d; // m/s, by itself
  const share = Math.min(1, (Math.max(0, EASES_OUT - goesOut) * dt) / d);
  root.x = wayX + share * dx;
  root.z = wayZ + share * dz;
}

function accelerate(h: Human, dt: number): void {
  const { loco, want } = h;
  const { vel } = loco;
  const wanted = flat(want.x, want.z);
  const speed = flat(vel.x, vel.z);
  const rising = loco._blendT < 1;
  if (!rising) loco.launched = false;
  if (loco.launched && wanted < 0.5 * speed) loco.launchBrake = true;
  if (speed < 0.2 || wanted >= speed) loco.launchBrake = false;

  const justUp = rising && !loco.launched ? 0.3 + 0.7 * loco._blendT : 1;
  const most = loco.launchBrake ? 8 : (wanted > 2.2 ? 6 : 3.5) * justUp; // m/s2
  const dx = want.x - vel.x;
  const dz = want.z - vel.z;
  const share = Math.min(1, (most * dt) / Math.max(1e-6, flat(dx, dz)));
  vel.x += dx * share;
  vel.z += dz * share;
}

const FOLLOWS = 12; // 1/s: a way that flickers between two corners doesn't shake the body

/** A runner turns in a wide arc: the body must not twist ahead of its path. */
function turn(h: Human, dt: number): void {
  const { loco, face } = h;
  const speed = flat(loco.vel.x, loco.vel.z);
  const most = clamp(8 / Math.max(0.1, speed), 1.6, 5.5) * dt;
  const squaresUp = h.faceLock && face !== null && speed < 3;
  let off = 0;
  if (!squaresUp && speed > 0.25) {
    off = wrapPi(Math.atan2(loco.vel.x, loco.vel.z) - loco.heading) * approach(FOLLOWS, dt);
  } else if (face !== null) off = wrapPi(face - loco.heading);
  loco.heading += clamp(off, -most, most);
}

const SLOPES = 0.45; // m: what lies higher or lower is a step,
const RISES = 0.6; // m/s

function steerCrawl(h: Human, dt: number): void {
  const { caps, loco, rag, want, world } = h;
  const { root } = loco;
  const up = world.footingAt(root.x, root.z, root.y + SLOPES) - root.y;
  if (up < -SLOPES) {
    h.setState('fallen'); // over the edge
    return;
  }
  if (up < SLOPES) root.y += clamp(up, -RISES * dt, RISES * dt); // or whoever crawls ashore ends under the slope
  for (let s = 0; s < 2; s++) {
    loco.crawlArm[s] = caps.arm[s];
    loco.crawlLeg[s] =
      rag.fractured[LONG.FEMUR_L + s] || rag.fractured[LONG.TIBIA_L + s] ? 0 : caps.legMot[s];
  }
  loco.crawlMove = want.x !== 0 || want.z !== 0;
  loco.crawlSpeed = S.body.crawlSpeed;
  if (!loco.crawlMove) return;
  const most = (loco.mode === 'scoot' ? 0.45 : 0.6) * dt;
  loco.heading += clamp(wrapPi(Math.atan2(want.x, want.z) - loco.heading), -most, most);
}

// ---- after physics

const PRESSES = 0.16; // m that the pelvis lags when something holds the body back

export function followPelvis(h: Human, dt: number): void {
  const { loco, rag } = h;
  const { mode, root, vel } = loco;
  h.balanceErr = 0;
  const stands = mode === 'stand';
  if (!stands && mode !== 'crawl' && mode !== 'scoot') return;
  if (stands && S.body.ragdollV2) comeDownWithBody(h);
  const o = 3 * P.PELVIS;
  const dx = rag.x[o] - rag.T[o];
  const dz = rag.x[o + 2] - rag.T[o + 2];
  const d = flat(dx, dz);
  h.balanceErr = d;
  const excess = d - (stands ? 0.1 : 0.25);
  if (excess <= 0) return;
  const nx = dx / d;
  const nz = dz / d;
  root.x += nx * excess;
  root.z += nz * excess;
  if (!stands || d <= PRESSES) return;
  // Who presses against something stops striding on the spot.
  const against = -(vel.x * nx + vel.z * nz);
  if (against <= 0) return;
  const brake = Math.min(against, (0.5 * (d - PRESSES)) / dt);
  vel.x += nx * brake;
  vel.z += nz * brake;
}

const HIGHER = { least: 0.02, most: 0.2 }; // m that a body is above its pose; beyond that something has lifted it

/** In the small-step solver muscles pull nobody down to the ground: the root may not get there before the body. */
function comeDownWithBody(h: Human): void {
  const { def, loco, rag, world } = h;
  const { root } = loco;
  const o = 3 * P.PELVIS + 1;
  const y = rag.x[o] - loco.pelvisH * (def.scale ?? 1);
  if (h._dropV === 0) {
    if (y < root.y + HIGHER.most) root.y = Math.max(root.y, y - HIGHER.least);
  } else if (y > world.footingAt(root.x, root.z, root.y + 0.4)) {
    root.y = y;
    h._dropV = Math.max(0.001, (rag.px[o] - rag.x[o]) * S.sim.physicsHz);
  }
}
