// debug-view.ts: draws what the emergency brake reckons with: the car's coming poses, and what it might run into.

import { BufferAttribute, BufferGeometry, DynamicDrawUsage, LineBasicMaterial, LineSegments } from 'three';
import { S } from '../../core/settings';
import { horizon, lastMoment } from './emergency-braking';
import type { EvTech } from './ev-tech';
import { foresee, gather, halfLength, halfWidth } from './prediction';

/**
 * A box takes 8 of them, two for each side, so 750 boxes fit.
 */
const MOST = 6000; // ends of lines
const EVERY = 0.155; // s between two poses
const OVER = 0.06; // m over the car's base

type Rgb = readonly [r: number, g: number, b: number];

const NOW: Rgb = [0.9, 0.9, 0.9];
const CONTACT: Rgb = [1, 0.05, 0.05];
const TOO_LATE: Rgb = [0.85, 0.1, 0.12]; // something there would make it brake
const LATER: Rgb = [0.55, 0.56, 0.58];
const OBSTACLE: Rgb = [1, 0.15, 0.15];

export type PredictionView = LineSegments<BufferGeometry, LineBasicMaterial>;

/**
 * Four numbers for each pose: x, z, heading and the time in s from now. Shared by all cars, so it
 * is emptied before each use.
 */
const poses: number[] = [];

export function drawPrediction(tech: EvTech): void {
  const { car } = tech;
  if (!S.debug.showAeb || !car.driver) {
    // Hidden, not removed, so that its buffers serve again when the view is switched back on.
    if (tech.dbg) tech.dbg.visible = false;
    return;
  }
  tech.dbg ??= lines();
  const view = tech.dbg;
  if (!view.parent) car.game.world.scene.add(view);
  view.visible = true;
  const { position, color } = view.geometry.attributes;
  let n = 0;
  const v = Math.abs(car.speed);
  const T = horizon(v);
  const y = car.pos.y + OVER;
  const box = (x: number, z: number, heading: number, hw: number, hl: number, colour: Rgb) => {
    const [s, c] = [Math.sin(heading), Math.cos(heading)];
    // `a` runs across the box and `b` along it: at heading 0, `b` points along +z, at a quarter
    // turn along +x.
    const corners = [
      [hw, hl],
      [-hw, hl],
      [-hw, -hl],
      [hw, -hl],
    ].map(([a, b]) => [x + c * a + s * b, z - s * a + c * b]);
    // Once the buffers are full, further sides are dropped instead of being written past the end.
    for (let i = 0; i < 4 && n + 2 <= MOST; i++) {
      for (const [cx, cz] of [corners[i], corners[(i + 1) % 4]]) {
        position.setXYZ(n, cx, y, cz);
        color.setXYZ(n++, ...colour);
      }
    }
  };
  const [hw, hl] = [halfWidth(car), halfLength(car)];
  gather(tech, T);
  poses.length = 0;
  // Nearly at rest nothing is foreseen: `poses` stays empty, and T stands for no contact.
  const contact = v > 0.2 ? foresee(tech, car.ctl.steer, false, T, poses) : T;
  box(car.pos.x, car.pos.z, car.heading, hw, hl, NOW);
  let last = 0;
  for (let i = 0; i < poses.length; i += 4) {
    const [x, z, heading, t] = poses.slice(i, i + 4);
    if (contact < T && Math.abs(t - contact) < 1e-6) {
      box(x, z, heading, hw, hl, CONTACT);
      // A second outline 3 cm further out makes this one look thicker, as WebGL lines are usually
      // one pixel wide.
      box(x, z, heading, hw + 0.03, hl + 0.03, CONTACT);
    } else if (t - last >= EVERY) {
      last = t;
      // This limit holds before the brake steps in; once it acts, `isThreatened` reckons with a
      // longer one.
      box(x, z, heading, hw, hl, t < lastMoment(v) ? TOO_LATE : LATER);
    }
  }
  const { list } = tech.obstacles;
  // Three numbers for each obstacle: x, z and half the side of the square drawn for it.
  for (let o = 0; o < 3 * tech.obstacles.n; o += 3) {
    box(list[o], list[o + 1], 0, list[o + 2], list[o + 2], OBSTACLE);
  }
  // Ends left over from an earlier frame with more boxes lie past n and stay undrawn.
  view.geometry.setDrawRange(0, n);
  position.needsUpdate = color.needsUpdate = true;
}

function lines(): PredictionView {
  const geometry = new BufferGeometry();
  for (const name of ['position', 'color']) {
    geometry.setAttribute(
      name,
      new BufferAttribute(new Float32Array(3 * MOST), 3).setUsage(DynamicDrawUsage),
    );
  }
  const look = { vertexColors: true, depthTest: false, transparent: true, toneMapped: false };
  const view = new LineSegments(geometry, new LineBasicMaterial(look));
  // Three.js keeps the bounding sphere it worked out first, so culling would go by outdated
  // positions as the car drives on.
  view.frustumCulled = false;
  view.renderOrder = 20;
  return view;
}
