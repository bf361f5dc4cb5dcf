// cabin-kit.ts: what cabins are put together from.

import { CircleGeometry, CylinderGeometry, Euler, Vector3 } from 'three';
import { Kit, type KitColor } from '../../world/kit';
import { rod } from '../rod';
import type { Point3 } from '../shell/frames';
import { LINER_D } from '../specs/colours';
import type { SolidBox } from '../specs/spec';
import type { Gauge } from './needles';

const ROUND = 32; // facets of whatever is seen from near by
const TICK = 0xd8dadb;
const NEARER = 0.0005; // m

const way = new Vector3();
const angles = new Euler();

export class CabinKit extends Kit {
  readonly gauges: Gauge[] = []; // speed first
  readonly marks = new Kit(); // on them, once more and a little nearer: for the driver they glow
  readonly solids: SolidBox[] = []; // large parts, which people and drones bump into

  rod(a: Point3, b: Point3, r: number, color: KitColor): this {
    return this.add(rod(a, b, r), color);
  }

  /** A disc that faces the back of the car, leaned by `tilt`. */
  dial(r: number, thick: number, color: KitColor, x: number, y: number, z: number, tilt = 0): this {
    return this.cyl(r, thick, color, x, y, z, Math.PI / 2 + tilt, 0, 0, ROUND);
  }

  /** On the scale of a gauge. */
  mark(w: number, h: number, x: number, y: number, z: number, tilt = 0, turn = 0): void {
    this.box(w, h, 0.002, TICK, x, y, z, tilt, 0, turn);
    this.marks.box(w, h, 0.002, TICK, x, y, z - NEARER, tilt, 0, turn);
  }

  /** Hides a wheel from within: half a barrel, closed at its inner end x0. */
  arch(x0: number, x1: number, y: number, z: number, r: number): this {
    const side = Math.sign(x1);
    const shell = new CylinderGeometry(r, r, Math.abs(x1 - x0), ROUND, 1, true, 0, Math.PI);
    this.add(shell.rotateZ(Math.PI / 2), LINER_D, (x0 + x1) / 2, y, z);
    return this.add(
      new CircleGeometry(r, ROUND, 0, Math.PI).rotateY((-side * Math.PI) / 2),
      LINER_D,
      x0,
      y,
      z,
    );
  }

  solid(...box: SolidBox): this {
    this.solids.push(box);
    return this;
  }
}

/** Where something lies on the back of a box that is `deep` m deep and leans by `tilt`: v m above its middle. */
export function onBack(y: number, z: number, deep: number, tilt: number, v: number): [y: number, z: number] {
  way.set(0, v, -deep / 2).applyEuler(angles.set(tilt, 0, 0));
  return [y + way.y, z + way.z];
}
