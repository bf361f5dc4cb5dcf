// lab-night.ts: night in the lab, for pictures and tests. It has none of its own: this is the training hall's.

import { Color } from 'three';
import type { World } from '../world/world';

const NIGHT = {
  hemi: 0.07,
  sun: 0.16,
  sky: 0x5a6f94,
  ground: 0x16171a,
  sunCol: 0x9db4e0,
  bg: 0x07090c,
  dark: 0.92,
};

export function turnNight(world: World): void {
  const sky = { color: new Color() };
  world.course.dayNight = { btn: { x: 0, y: 0, z: 0 }, night: NIGHT, lamps: [], sky, skyNight: 0x28344a };
  world.setNight(true);
}
