// lab-night.ts: night for pictures and tests. A map without one of its own, as the lab, takes the training hall's.

import { Color } from 'three';
import { HALL_NIGHT, MOONLIT } from '../world/maps/close-quarters/close-quarters';
import type { World } from '../world/world';

export function turnNight(world: World): void {
  world.course.dayNight ??= {
    btn: { x: 0, y: 0, z: 0 },
    night: HALL_NIGHT,
    lamps: [],
    sky: { color: new Color() },
    skyNight: MOONLIT,
  };
  world.setNight(true);
}
