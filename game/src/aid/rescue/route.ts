// route.ts: the way of a body through a doorway: held under the arms, over the sill, and down to the ground beside the car.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import type { DoorState } from '../../cars/doors/door-state';
import { plan } from '../../cars/escape/path';
import type { CrawlPath, Stop } from '../../cars/escape/records';

const OVER_FLOOR = 0.34; // m, of the hips
const OUT = 0.7; // m beside the car
const CLEAR = 1.9;
const LEAF = -0.45; // m along the car: away from the open door, which is hinged at its front

type Draft = readonly [pelvis: Vector3, chest: Vector3, feet?: Vector3];

/** `from`: where the hips are, in the car's frame. */
export function throughDoor(car: Car, st: DoorState, from: Vector3): CrawlPath {
  return { ...plan(car, from, { k: 'door', st }), ...measured(stopsOf(car, st, from)) };
}

function stopsOf(car: Car, { d }: DoorState, from: Vector3): Draft[] {
  const { spec, pos, game, mat } = car;
  const { sg, gull, gap } = d;
  const half = spec.wid / 2;
  const hw = spec.cab?.hw ?? half;
  const floor = spec.cab?.floor ?? spec.y0;
  const back = gull ? 0 : LEAF;
  const z = (gap[0] + gap[1]) / 2;
  const lies = new Vector3(sg * (half + CLEAR), 0, z + back).applyMatrix4(mat);
  const ground = game.world.groundAt(lies.x, lies.z, pos.y + 0.5) - pos.y;
  const at = (x: number, y: number, along: number) => new Vector3(sg * x, y, z + along);
  return [
    [from, new Vector3(sg * 0.15, 0.32, 0).add(from)],
    [at(hw - 0.2, floor + OVER_FLOOR, 0), at(hw + 0.1, floor + 0.62, 0), at(hw - 0.3, floor + 0.15, 0.2)],
    [
      at(half + OUT, ground + 0.42, back / 2),
      at(half + OUT + 0.25, ground + 0.75, back / 2),
      at(half + 0.1, floor + 0.2, back / 4),
    ],
    [
      at(half + CLEAR - 0.3, ground + 0.3, back),
      at(half + CLEAR, ground + 0.55, back),
      at(half + CLEAR - 1.05, ground + 0.3, back),
    ],
    [
      at(half + CLEAR, ground + 0.15, back),
      at(half + CLEAR + 0.36, ground + 0.15, back),
      at(half + CLEAR - 0.85, ground + 0.1, back),
    ],
  ];
}

function measured(drafts: readonly Draft[]): Pick<CrawlPath, 'stops' | 'long'> {
  let long = 0;
  const far = drafts.map(([pelvis], i) => {
    if (i > 0) long += pelvis.distanceTo(drafts[i - 1][0]);
    return long;
  });
  const stops = drafts.map(([pelvis, chest, feet], i): Stop => {
    return { at: far[i] / long, pelvis, chest, feet: feet ?? null };
  });
  return { stops, long };
}
