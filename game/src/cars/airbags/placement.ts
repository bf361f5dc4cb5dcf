// placement.ts: where a car's airbags are, and which way they grow.

import { Matrix4, Vector3 } from 'three';
import type { Point3 } from '../shell/frames';
import type { CarSpec } from '../specs/spec';
import type { AirbagDef } from './records';
import { ABOVE_WINDOW, curtainGeo, driverGeo, passengerGeo, seatGeo } from './shapes';

const CELL = 0.28; // m of a curtain
const INSIDE = 0.035; // m behind the glass
const FRONT_SEATS = [0.37, -0.37]; // m to the left

/** In a car, but not in a bus. */
export function airbagDefs(spec: CarSpec): AirbagDef[] {
  return [driverBag(spec), passengerBag(spec), ...curtains(spec), ...(spec.ev ? seatBags(spec) : [])];
}

/** It faces the driver as the wheel does. */
function driverBag({ wheelS: [x, y, z], wheelTilt }: CarSpec): AirbagDef {
  const s = Math.sin(wheelTilt);
  const c = Math.cos(wheelTilt);
  return {
    o: [x, y + 0.04 * s, z - 0.04 * c],
    B: axes([-1, 0, 0], [0, c, s], [0, s, -c]),
    geo: driverGeo(),
    front: true,
    sg: 1,
    curtain: false,
    door: null,
  };
}

/** Out of the dashboard, a little upwards. */
function passengerBag({ int }: CarSpec): AirbagDef {
  const { sx, sz, dy } = int ?? PLAIN;
  return {
    o: [-0.37 * sx, 1 + dy, 0.66 * sz],
    B: axes([-1, 0, 0], [0, 1, -0.15], [0, 0.15, -1]),
    geo: passengerGeo(),
    front: true,
    sg: -1,
    curtain: false,
    door: null,
  };
}

/** Over every side window. */
function curtains({ windows, doors }: CarSpec): AirbagDef[] {
  return windows.flatMap((window, i) => {
    const { o, X, Y, Z, u0, u1, v1 } = window;
    if (Math.abs(Z.x) < 0.5) return [];
    const root = o
      .clone()
      .addScaledVector(X, (u0 + u1) / 2)
      .addScaledVector(Y, v1 + ABOVE_WINDOW)
      .addScaledVector(Z, -INSIDE);
    return {
      o: [root.x, root.y, root.z] as const,
      B: new Matrix4().makeBasis(X, Y, Z),
      geo: curtainGeo(window, Math.max(2, Math.round((u1 - u0 + 0.04) / CELL))),
      front: false,
      sg: sideOf(Z.x),
      curtain: true,
      door: doors.find(({ win }) => win.includes(i)) ?? null,
    };
  });
}

/** On both sides of each front seat's back. */
function seatBags({ int }: CarSpec): AirbagDef[] {
  const { sx, sz, dy } = int ?? PLAIN;
  return FRONT_SEATS.flatMap((seat) =>
    ([1, -1] as const).map((side): AirbagDef => {
      const x = seat * sx + 0.25 * side;
      return {
        o: [x, 0.86 + dy, -0.26 * sz],
        B: axes([side, 0, 0], [0, 1, 0], [0, 0, 1]),
        geo: seatGeo(),
        front: false,
        sg: sideOf(x),
        curtain: false,
        door: null,
      };
    }),
  );
}

const PLAIN = { sx: 1, sz: 1, dy: 0 }; // the sedan's interior

const sideOf = (x: number): 1 | -1 => (x < 0 ? -1 : 1);

const axes = (x: Point3, y: Point3, z: Point3): Matrix4 => new Matrix4().makeBasis(unit(x), unit(y), unit(z));

const unit = (v: Point3): Vector3 => new Vector3(...v).normalize();
