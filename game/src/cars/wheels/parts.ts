// parts.ts: what wheels of all kinds are put together from. The axle lies along X; both faces are alike.

import { type BufferGeometry, Color, CylinderGeometry } from 'three';
import { type Profile, turned } from '../../fx/lathe';
import { Kit, type KitColor } from '../../world/kit';

const QUARTER = Math.PI / 2;

export class WheelKit extends Kit {
  /** Radius and place along the axle of each point, from the inner side outwards. */
  lathe(profile: Profile, segments: number, color: KitColor): this {
    return this.add(turned(profile, segments).rotateZ(-QUARTER), color);
  }

  /** A disc round the axle. */
  disc(r: number, thick: number, x: number, segments: number, color: KitColor): this {
    return this.cyl(r, thick, color, x, 0, 0, 0, 0, QUARTER, segments);
  }

  /** The same beside the axle: away from it, at an angle. */
  bolt(
    r: number,
    long: number,
    x: number,
    away: number,
    angle: number,
    segments: number,
    color: KitColor,
  ): this {
    const [y, z] = [away * Math.cos(angle), away * Math.sin(angle)];
    return this.add(new CylinderGeometry(r, r, long, segments).rotateZ(QUARTER), color, x, y, z);
  }

  /** Narrows away from the wheel's middle. */
  dome(r0: number, r1: number, deep: number, x: number, segments: number, color: KitColor): this {
    return this.cone(r0, r1, deep, color, x, 0, 0, 0, 0, -QUARTER * Math.sign(x), segments);
  }

  /** A dark line in the tread. */
  groove(r: number, wide: number, x: number, color: KitColor): this {
    return this.add(new CylinderGeometry(r, r, wide, 36, 1, true).rotateZ(QUARTER), color, x);
  }

  lip(r: number, tube: number, x: number, color: KitColor): this {
    return this.torus(r, tube, color, x, 0, 0, 0, QUARTER, 0, 36);
  }

  /** Blood stays where it lies on the geometry at rest. */
  finish(): BufferGeometry {
    const g = this.geometry();
    return g.setAttribute('aRest', g.attributes.position).setAttribute('aRestN', g.attributes.normal);
  }
}

/** Lighter or darker, in linear light. */
export function shade(color: number, k: number): Color {
  const { r, g, b } = new Color(color);
  return new Color(Math.min(1, r * k), Math.min(1, g * k), Math.min(1, b * k));
}
