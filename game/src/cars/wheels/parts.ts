// parts.ts: what wheels of all kinds are put together from. The axle lies along X; both faces are alike.

import { type BufferGeometry, Color, CylinderGeometry } from 'three';
import { type Profile, turned } from '../../fx/lathe';
import { Kit, type KitColor } from '../../world/kit';

const QUARTER = Math.PI / 2;

export const BARREL = 0x1e1f21; // the dark gaps between spokes
export const GROOVE = 0x101112;
export const DISC = 0x3a3c3f; // of the brake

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
  dome(
    r0: number,
    r1: number,
    deep: number,
    x: number,
    segments: number,
    color: KitColor,
    y = 0,
    z = 0,
  ): this {
    return this.cone(r0, r1, deep, color, x, y, z, 0, 0, -QUARTER * Math.sign(x), segments);
  }

  /** A dark line in the tread. */
  groove(r: number, wide: number, x: number, color: KitColor): this {
    return this.add(new CylinderGeometry(r, r, wide, 36, 1, true).rotateZ(QUARTER), color, x);
  }

  /** A flat tread with grooves, round shoulders, and side walls that bulge a little. */
  tyre(R: number, half: number, rr: number, color: number, groove: KitColor, bulge = 0): this {
    const side = [
      [rr - 0.004, half - 0.012],
      [rr + 0.02, half - 0.004 + bulge],
      [R - 0.04, half + 0.004 + bulge],
      [R - 0.012, half - 0.012],
      [R, half - 0.04],
    ] as const;
    this.lathe([...side.map(([r, x]) => [r, -x] as const), ...side.toReversed()], 36, color);
    for (const at of [-0.55, -0.18, 0.18, 0.55]) this.groove(R + 0.0015, 0.006, at * (half - 0.04), groove);
    return this;
  }

  /** The hollow of a rim, open on both faces: through the spokes one sees its floor, `deep` m from each edge. */
  barrel(r: number, half: number, deep: number, color: KitColor): this {
    const floor = half - deep;
    const right = [
      [0, floor],
      [r, floor],
      [r, half],
    ] as const;
    const left = right.map(([at, x]) => [at, -x] as const).reverse();
    return this.lathe(right, 32, color).lathe(left, 32, color);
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
