// scenery.ts: the world outside, as the flight has turned and moved it, and the sun.

import { Euler, Matrix4, type Vector3 } from 'three';
import { smoothstep } from '../../core/maths';
import { S } from '../../core/settings';
import type { Airbus } from '../airliner';

const EYE = 2; // m over the cabin's floor
const SUN = 2.4; // its light's strength
const NIGHT = 0.1; // share of the daylight that is left when the lamps are out
const FAR = 20; // m to where the sun stands for shadows,
const RISE = 10; // of which the world lifts it by so much itself
const WIND = 6; // m/s, by which clouds drift ahead

const attitude = new Matrix4(); // from the cabin to the ground
const angles = new Euler();

/** 1 by day. */
export const daylight = (): number => (S.debug.longDark ? NIGHT : 1);

/** `eye`: where the camera is. */
export function scenery(a: Airbus, eye: Vector3): void {
  const { mesh, u } = a.spec.sky;
  mesh.position.copy(eye);
  attitude.makeRotationFromEuler(angles.set(a.phi, -a.psi, a.theta, 'YZX'));
  u.uAtt.value.setFromMatrix4(attitude);
  u.uAlt.value = Math.max(1, a.alt + EYE);
  u.uDay.value = daylight();
  lightCabin(a, u.uSun.value);
}

/** The sun fades as it sinks below the cabin's horizon. */
function lightCabin({ game: { world }, dim }: Airbus, sun: Readonly<Vector3>): void {
  const { _sunOff, sun: light } = world;
  _sunOff.copy(sun).transformDirection(attitude.transpose());
  light.intensity = SUN * smoothstep(-0.05, 0.15, _sunOff.y) * (1 - 0.3 * dim) * daylight();
  _sunOff.multiplyScalar(FAR);
  _sunOff.y -= RISE;
}

/** Ground and clouds pass below. */
export function drift({ V, gam, psi, spec: { sky } }: Airbus, sdt: number): void {
  const { uOff, uCloudOff } = sky.u;
  const way = V * Math.cos(gam) * sdt;
  const [north, east] = [way * Math.cos(psi), way * Math.sin(psi)];
  uOff.value.x += north;
  uOff.value.y += east;
  uCloudOff.value.x += north + WIND * sdt;
  uCloudOff.value.y += east;
}
