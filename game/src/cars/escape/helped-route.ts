// helped-route.ts: the way of a body that is held under the arms: out of a car's door or window, or off a saddle, and down to
// the ground beside it.

import { Vector3 } from 'three';
import { isFreeBeside } from '../aboard/driver-exit';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import { risesAlong } from './openings';
import { plan } from './path';
import type { CrawlPath, Exit, OffSaddle, Stop } from './records';

const OVER_FLOOR = 0.34; // m, of the hips
const OUT = 0.7; // m beside the car
const CLEAR = 1.9;
const LEAF = -0.45; // m along the car: away from the open door, which is hinged at its front

type Draft = readonly [pelvis: Vector3, chest: Vector3, feet?: Vector3];

/** `from`: where the hips are, in the car's frame. */
export function throughDoor(car: Car, st: DoorState, from: Vector3): CrawlPath {
  return { ...plan(car, from, { k: 'door', st }), ...measured(stopsOf(car, st, from)) };
}

/** Over the sill of a side window, with the shoulders held up until all of the body is out. */
export function throughWindow(car: Car, i: number, from: Vector3): CrawlPath {
  const path = plan(car, from, { k: 'win', i });
  const [start, inside, half] = path.stops;
  const { x, y, z } = half.pelvis;
  const sg = Math.sign(x);
  const ground = groundAt(car, x + sg, z);
  const at = (away: number, up: number) => new Vector3(x + sg * away, up, z);
  const stops: Draft[] = [
    [start.pelvis, start.chest],
    [inside.pelvis, inside.chest],
    [half.pelvis, at(0.33, y + 0.08), at(-0.7, y)],
    [at(0.35, y - 0.12), at(0.7, y + 0.05), at(-0.3, y + 0.05)],
    [at(0.8, ground + 0.5), at(1.1, ground + 0.75), at(0.1, y - 0.1)],
    [at(1.4, ground + 0.15), at(1.76, ground + 0.2), at(0.55, ground + 0.15)],
  ];
  return { ...path, ...measured(stops) };
}

const LIFTS = 0.12; // m: a limp body sags, and would catch on the lower pillar

const LOW = 0.5; // m under the middle of a bus on its side: nobody is lifted higher than needed

/** Of a car on its side or roof: along the middle, where the openings are widest. */
export function outOfWreck(car: Car, exit: Exit, from: Vector3): CrawlPath {
  const path = plan(car, from.setX(car.spec.bus ? -LOW * risesAlong(car, 1, 0, 0) : 0), exit);
  const up = new Vector3(0, LIFTS, 0).applyQuaternion(car.mover.inv);
  for (const { pelvis, chest } of path.stops.slice(0, 3)) {
    pelvis.add(up);
    chest.add(up);
  }
  return path;
}

const LIES = [1, 1.8]; // m from the middle of the vehicle, across which somebody lies then

/** To the left, unless only the right side has room. `z`: m ahead of the vehicle's middle. */
export function offSaddle(car: Car, z: number): OffSaddle {
  const hasRoom = (sg: number) => LIES.every((away) => isFreeBeside(car, sg * away, z, spot));
  return { k: 'saddle', sg: hasRoom(1) || !hasRoom(-1) ? 1 : -1, z };
}

const spot = new Vector3();
const SADDLE = 0.3; // m, half its width with all that bears a leg

/** With both legs lifted over the seat. It may lean: the way is planned over level ground. */
export function downFromSaddle(car: Car, { sg, z }: OffSaddle, from: Vector3): CrawlPath {
  const { pos, heading, game, inv } = car;
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  const at = (away: number, up: number) => {
    const to = new Vector3(pos.x + sg * away * c + z * s, 0, pos.z - sg * away * s + z * c);
    return to.setY(game.world.groundAt(to.x, to.z, pos.y + 0.5) + up).applyMatrix4(inv);
  };
  const stops: Draft[] = [
    [from, new Vector3(0.1 * sg, 0.35, 0).add(from)],
    [at(0.25, 1.15), at(0.58, 1.3), at(-0.1, 1.1)],
    [at(0.75, 0.95), at(1.1, 1.1), at(0.1, 1.05)],
    [at(1.15, 0.5), at(1.5, 0.68), at(0.5, 0.65)],
    [at(1.35, 0.15), at(1.71, 0.17), at(0.65, 0.12)],
  ];
  const way = new Vector3(sg, 0, 0);
  return { ...measured(stops), way, plane: SADDLE, clear: 1, past: Number.POSITIVE_INFINITY };
}

/** In the car's frame. */
function groundAt({ game, pos, mat }: Car, x: number, z: number): number {
  const at = new Vector3(x, 0, z).applyMatrix4(mat);
  return game.world.groundAt(at.x, at.z, pos.y + 0.5) - pos.y;
}

function stopsOf(car: Car, { d }: DoorState, from: Vector3): Draft[] {
  const { spec } = car;
  const { sg, gull, gap } = d;
  const half = spec.wid / 2;
  const hw = spec.cab?.hw ?? half;
  const floor = spec.cab?.floor ?? spec.y0;
  const back = gull ? 0 : LEAF;
  const z = (gap[0] + gap[1]) / 2;
  const ground = groundAt(car, sg * (half + CLEAR), z + back);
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
