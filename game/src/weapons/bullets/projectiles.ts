// projectiles.ts: bullets, pellets and balls as they fly, at true size. Seen in slow motion, and by the camera that
// follows a bullet.

import {
  type BufferGeometry,
  Color,
  CylinderGeometry,
  IcosahedronGeometry,
  type Material,
  MeshBasicMaterial,
  MeshStandardMaterial,
  TorusGeometry,
} from 'three';
import { getCustom, TIP_IDS, TIP_MATS } from '../../core/custom';
import { type Profile, turned } from '../../fx/lathe';
import { Kit } from '../../world/kit';
import { type GunProfile, soundKind } from '../profiles';

const MM = 0.001; // m

/** Looks that are made at start. A bullet of the player's own adds its tip, as in `b50:steel`. */
export const PROJ: readonly string[] = [
  ...['b9', 'b9ap', 'b762', 'b762ap', 'b50', 'b50ap'],
  ...['pellet12', 'pellet20', 'dragon', 'bean', 'pepper'],
];

interface Jacketed {
  color: number;
  profile: Profile; // mm, from the base to the tip
}

/**
 * Points are radius and height. Each profile starts and ends on the axis, which closes the shape,
 * and its last height is the bullet's length: `b9` is 9.04 mm thick and 15.5 mm long.
 */
const JACKETED: Readonly<Record<string, Jacketed>> = {
  b9: {
    color: 0xb87333,
    profile: [
      [0, 0],
      [4.3, 0],
      [4.52, 0.4],
      [4.52, 6.5],
      [4.3, 9],
      [3.6, 11.8],
      [2.4, 14],
      [1.0, 15.3],
      [0, 15.5],
    ],
  },
  b762: {
    color: 0xb57a45,
    profile: [
      [0, 0],
      [3.4, 0],
      [3.95, 2.5],
      [3.95, 13],
      [3.6, 17],
      [2.6, 21.5],
      [1.2, 25],
      [0, 26.8],
    ],
  },
  b50: {
    color: 0xb87333,
    profile: [
      [0, 0],
      [5.4, 0],
      [6.5, 6],
      [6.5, 30],
      [6.1, 38],
      [4.5, 47],
      [2.2, 54],
      [0, 58],
    ],
  },
};

/** What a gun with this profile fires. */
export function projectileOf(W: GunProfile): string {
  const { round } = W;
  // Asked first, so a gun loaded with shells never gets a jacketed bullet; any other shell round
  // falls back to `pellet12`.
  if (W.shellReload) {
    if (round === 'bean' || round === 'dragon') return round;
    return round === '20ga' ? 'pellet20' : 'pellet12';
  }
  if (round === 'pepper') return 'pepper';
  const sound = soundKind(W);
  const shape = sound === 'sniper' ? 'b50' : sound === 'rifle' ? 'b762' : 'b9';
  if (round === 'ap') return `${shape}ap`;
  // Only a known tip gets into the name; without one the player's own bullet looks like the plain
  // shape.
  const tip = round === 'custom' ? TIP_IDS.find((id) => id === getCustom('bullet')?.mat) : null;
  return tip ? `${shape}:${tip}` : shape;
}

/** The tip is the origin and points along +Z. */
export function bulletGeo(look: string): BufferGeometry {
  // `b50:steel` gives the shape `b50` and the tip `steel`; without a colon the tip is undefined.
  const [shape, tip] = look.split(':');
  const kit = new Kit();
  const length = build(kit, shape, tip);
  // The order matters: the turn lays the upright bullet along +Z, the shift brings its tip back to
  // 0, and only then do mm become m, as `length` is in mm. A `b9` ends up from z = -0.0155 to 0.
  // `BulletDrawing` turns +Z into the flight direction and puts the origin at the bullet's drawn
  // place.
  return kit
    .geometry()
    .rotateX(Math.PI / 2)
    .translate(0, 0, -length)
    .scale(MM, MM, MM);
}

/** Stands it on its base, upright; returns its length in mm. */
function build(kit: Kit, shape: string, tip: string | undefined): number {
  // `b9ap` shares the profile of `b9`; pellets and the other rounds find nothing here and go on to
  // the switch.
  const jacketed = JACKETED[shape.replace(/ap$/, '')];
  if (jacketed) return jacket(kit, jacketed, shape.endsWith('ap'), tip);
  switch (shape) {
    case 'bean':
      kit.rbox(22, 22, 16.5, 6, 0xa88d5c, 0, 32, 0);
      kit.add(new CylinderGeometry(9, 3, 30, 10), 0x9a8152, 0, 12, 0); // the cloth behind it
      kit.add(new CylinderGeometry(9.5, 9.5, 2, 10), 0x5c4a30, 0, 21.5, 0);
      return 43;
    case 'pepper':
      // The centre is one radius up, so the ball stands on 0 and reaches 17.2, the length
      // returned.
      kit.sphere(8.6, 0xd8541e, 0, 8.6, 0, 14);
      kit.add(new TorusGeometry(8.6, 0.6, 4, 18), 0xf2e3c8, 0, 8.6, 0, Math.PI / 2);
      return 17.2;
    case 'dragon':
      kit.add(new IcosahedronGeometry(2.6), 0xfff1c0, 0, 2.6, 0);
      return 5.2;
    // Also takes any shape that has no case of its own, drawn as the larger pellet.
    default: {
      const r = shape === 'pellet20' ? 3.05 : 4.2;
      kit.sphere(r, 0x6e7175, 0, r, 0, 10);
      return 2 * r;
    }
  }
}

function jacket(kit: Kit, { color, profile }: Jacketed, blackTip: boolean, tip: string | undefined): number {
  // An unknown tip is ignored and the jacket keeps its own colour. A known one colours the whole
  // bullet, not just its end.
  const own = TIP_IDS.find((id) => id === tip);
  const metal = own ? new Color(TIP_MATS[own].colour) : color;
  if (blackTip) {
    // Both pieces contain the third point from the end, so they meet without a gap: on `b9` the
    // black begins at height 14. A profile therefore needs more than three points.
    kit.add(turned(profile.slice(0, -2), 14), metal);
    kit.add(turned(profile.slice(-3), 14), 0x151515);
  } else kit.add(turned(profile, 14), metal);
  return profile[profile.length - 1][1];
}

export function bulletMat(look: string): Material {
  const [shape, tip] = look.split(':');
  if (shape === 'dragon') {
    // Unlit and without tone mapping, so it keeps its colour in the dark; the surroundings are set
    // only on the standard material below.
    return new MeshBasicMaterial({ vertexColors: true, toneMapped: false });
  }
  const [metalness, roughness] = surfaceOf(shape, tip);
  return new MeshStandardMaterial({ vertexColors: true, metalness, roughness });
}

/**
 * The first match wins, so wood and plastic are dull on whatever shape, while lead counts only for
 * shapes that no line before it has taken.
 */
function surfaceOf(shape: string, tip: string | undefined): readonly [metalness: number, roughness: number] {
  if (tip === 'wood' || tip === 'plastic') return [0, 0.75];
  if (shape === 'pepper') return [0, 0.3];
  if (shape === 'bean') return [0, 0.9];
  if (shape.startsWith('pellet')) return [0.45, 0.9];
  return tip === 'lead' ? [0.5, 0.5] : [0.75, 0.32];
}
