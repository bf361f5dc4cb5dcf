// shown.ts: the water in a cabin as it is seen and heard, once a frame.

import { Vector3 } from 'three';
import { cabinWaterMesh } from '../../fx/water/cabin-surface';
import type { Car } from '../car';

const HEARD = 0.04; // of `churn`

const at = new Vector3();

export function showWater(car: Car): void {
  const { bilge } = car;
  // A car that has just dried still passes while its sound or surface is on, so that both get
  // switched off below.
  if (!bilge.wet && !bilge.pours && !bilge.surface?.visible) return;
  showSurface(car);
  hearWater(car);
}

function showSurface(car: Car): void {
  const { bilge, hull, inv, mat, game } = car;
  const { cab } = car.spec;
  if (!hull || !cab) return;
  if (!bilge.surface) {
    // Made at the first frame with `cabAir`, then kept and only hidden.
    if (!car.cabAir) return;
    bilge.surface = cabinWaterMesh({ hull, inv, spec: { cab } });
    game.world.scene.add(bilge.surface);
  }
  const { surface } = bilge;
  surface.visible = car.cabAir;
  if (!surface.visible) return;
  // The matrix gives x and z; its height is overwritten with the world level, and only the heading
  // turns the mesh, so it doesn't lean with the car.
  surface.position
    .set(0, car.wLy, (hull.z0 + hull.z1) / 2)
    .applyMatrix4(mat)
    .setY(car.cabWY);
  surface.rotation.y = car.heading;
  surface.uniforms.uChurn.value = car.churn;
}

function hearWater(car: Car): void {
  const { bilge, spec, churn, game } = car;
  // `churn` eases towards zero without a clean end, so a threshold stops the sound.
  const pours = churn > HEARD && (car.cabWet || bilge.draining);
  if (pours) {
    at.set(0, (spec.cab?.floor ?? 0) + 0.4, bilge.zc).applyMatrix4(car.mat);
    game.audio.pour(car, at, Math.min(1, churn));
  } else if (bilge.pours) {
    // Sent once, as `bilge.pours` turns false just below.
    game.audio.pour(car, null, 0);
  }
  bilge.pours = pours;
}
