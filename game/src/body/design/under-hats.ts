// under-hats.ts: how hair comes out from under a helmet. Points are those of the standard body at rest, in m.

import type { Vector3 } from 'three';
import { smoothstep } from '../../core/maths';
import { rimOfDiamond } from '../armor/diamond-helmet';
import { rimOfGreatHelm } from '../armor/great-helm';
import { brimOfHardhat, COMBAT, type Dome, MOTO, rimOf, STEEL } from '../armor/helmets';

/** A helmet's lower edge in the direction of (x, z), on its inside. */
type Rim = (x: number, z: number) => Vector3;

export interface Hat {
  /** Whether no hair is seen there. `hangs`: of a tress, or of long hair. */
  covers(x: number, y: number, z: number, hangs: boolean): boolean;
  /** Holds hair of so many m to within the rim. Below, it falls back to where it hung. */
  tuck(p: Vector3, thick: number): void;
}

const FALLS = 0.14; // m
const EDGE = 0.002; // m that hair ends above a rim, so that no gap is seen

function hat(rim: Rim, closed: boolean): Hat {
  return {
    // Round a whole head short hair would be left as a line in the neck
    covers: (x, y, z, hangs) => (closed && !hangs) || y > rim(x, z).y + EDGE,
    tuck(p, thick) {
      const { x, y, z } = rim(p.x, p.z);
      const far = Math.hypot(p.x, p.z);
      const most = Math.max(0, Math.hypot(x, z) - thick);
      if (far <= most) return;
      const k = (most + (far - most) * smoothstep(0, FALLS, y - p.y)) / far;
      p.x *= k;
      p.z *= k;
    },
  };
}

const dome = (shape: Dome): Rim => {
  return (x, z) => rimOf(shape, x, z);
};

/** The brim is thin: what ends right under it would show on top. */
const HARDHAT: Hat = {
  ...hat(brimOfHardhat, false),
  covers: (_x, y, _z, hangs) => y > (hangs ? 1.66 : 1.668),
};

export const HATS: Readonly<Record<string, Hat>> = {
  hardhat: HARDHAT,
  steel: hat(dome(STEEL), false),
  combat: hat(dome(COMBAT), false),
  medieval: hat(rimOfGreatHelm, true),
  diamond: hat(rimOfDiamond, false),
  moto: hat(dome(MOTO), true),
};
