// screen.ts: where an electric car has its screen: in the middle of the dashboard, leaning back. A point (u, v) on it lies
// within -0.5..0.5: to the driver's right, and up.

import { BoxGeometry, Group, Mesh, MeshStandardMaterial, Vector3 } from 'three';
import type { Car } from '../car';
import { charMat } from '../charring';

export const WIDE = 0.33; // m
export const HIGH = 0.20625;

const MIDDLE = new Vector3(0, 1.072, 0.73); // of its case
const TILT = 0.3; // rad
const GLASS = 0.012; // m before it
const RIM = 0.02;
const BURNS = 1.4; // x as fast as paint

const normal = new Vector3(0, Math.sin(TILT), -Math.cos(TILT));
const glass = MIDDLE.clone().addScaledVector(normal, GLASS);
const at = new Vector3();

/** Its case. What is shown lies before it: x as u, y as v, z out of it, with the glass at `GLASS`. */
export function mountScreen({ body, charU }: Car): Group {
  const group = new Group();
  group.position.copy(MIDDLE);
  group.rotation.set(-TILT, Math.PI, 0, 'YXZ');
  const plastic = new MeshStandardMaterial({ color: 0x141516, roughness: 0.6 });
  const box = new BoxGeometry(WIDE + RIM, HIGH + RIM, 0.018);
  group.add(new Mesh(box, charMat(plastic, charU, MIDDLE, BURNS)));
  body.add(group);
  return group;
}

/** Layers over the glass, m out of the case. */
export const LAYERS = { picture: GLASS, camera: GLASS + 0.001, damage: GLASS + 0.002, mark: GLASS + 0.004 };

/** In the car's frame. */
export function screenPoint(u: number, v: number, out: Vector3): Vector3 {
  return out.set(-u * WIDE, v * HIGH * Math.cos(TILT), v * HIGH * Math.sin(TILT)).add(MIDDLE);
}

/** m along a ray of the car's frame, from either side; -1, with `out` left alone, where it passes by. */
export function rayScreen(o: Vector3, d: Vector3, maxT: number, out: { _hu: number; _hv: number }): number {
  const facing = d.dot(normal);
  if (Math.abs(facing) < 1e-6) return -1;
  const t = at.copy(glass).sub(o).dot(normal) / facing;
  if (t < 0 || t > maxT) return -1;
  at.copy(o).addScaledVector(d, t).sub(glass);
  const u = -at.x / WIDE;
  const v = (at.y * Math.cos(TILT) + at.z * Math.sin(TILT)) / HIGH;
  if (Math.abs(u) > 0.5 || Math.abs(v) > 0.5) return -1;
  out._hu = u;
  out._hv = v;
  return t;
}
