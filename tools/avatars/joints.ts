// joints.ts: the test avatar's bones in its T-pose. An adult with other proportions than the game's people: legs 12 cm
// shorter, narrow shoulders, a large head. The left arm points to +X.

import type { Vec3 } from '../../game/src/body/shape/vectors';

export interface Joint {
  name: string; // for those of a body, what avatar files call it
  parent: string | null;
  at: Vec3; // m, in the world
}

export const HIPS = 0.8; // m, height of the thighs' joints

/**
 * Its trunk is shorter than the game's, as that of many avatars: all is drawn at its usual height, and then taken down
 * to this one.
 */
export function lowered(y: number): number {
  const trunk = Math.min(0.4, Math.max(0, y - HIPS));
  return y - 0.15 * trunk;
}

const middle: [string, string | null, number, number, number][] = [
  ['hips', null, 0, 0.86, 0],
  ['spine', 'hips', 0, 0.94, 0],
  ['chest', 'spine', 0, 1.05, 0],
  ['neck', 'chest', 0, 1.27, -0.01],
  ['head', 'neck', 0, 1.34, 0],
];

const ofSide: [string, string, number, number, number][] = [
  ['Shoulder', 'chest', 0.03, 1.235, -0.01],
  ['UpperArm', 'Shoulder', 0.125, 1.235, -0.01],
  ['LowerArm', 'UpperArm', 0.36, 1.235, -0.01],
  ['Hand', 'LowerArm', 0.58, 1.235, -0.01],
  ['ThumbProximal', 'Hand', 0.6, 1.23, 0.025],
  ['MiddleProximal', 'Hand', 0.66, 1.235, -0.01],
  ['UpperLeg', 'hips', 0.075, HIPS, 0],
  ['LowerLeg', 'UpperLeg', 0.075, 0.43, 0],
  ['Foot', 'LowerLeg', 0.075, 0.075, -0.01],
  ['Toes', 'Foot', 0.075, 0.025, 0.1],
];

function side(name: 'left' | 'right'): Joint[] {
  const sign = name === 'left' ? 1 : -1;
  const own = new Set(ofSide.map(([id]) => id));
  return ofSide.map(([id, parent, x, y, z]) => ({
    name: name + id,
    parent: own.has(parent) ? name + parent : parent,
    at: [sign * x, y, z],
  }));
}

/** Those of a body. */
export const BODY_JOINTS: readonly Joint[] = [
  ...middle.map(([name, parent, x, y, z]) => ({ name, parent, at: [x, y, z] as const })),
  ...side('left'),
  ...side('right'),
];

// ---- hair

const LOCKS = 9;
const HEIGHTS = [1.5, 1.4, 1.28, 1.15]; // m; the last ends the lock and swings nothing

export interface Lock {
  angle: number; // rad round the head; 0: in the nape
  joints: readonly Joint[]; // from the top; the last one is its end
}

/** 27 bones that swing: with the game's own they are more than its shaders know of one body. */
export const HAIR: readonly Lock[] = Array.from({ length: LOCKS }, (_, i) => {
  const angle = ((i - (LOCKS - 1) / 2) / (LOCKS - 1)) * 3.7;
  const name = (k: number) => `hair${i}_${k}`;
  return {
    angle,
    joints: HEIGHTS.map((y, k) => ({
      name: name(k),
      parent: k === 0 ? 'head' : name(k - 1),
      at: lockAt(angle, y),
    })),
  };
});

/** The middle of a lock at a height. */
export function lockAt(angle: number, y: number): Vec3 {
  const out = 0.112 - 0.04 * Math.max(0, (y - 1.5) / 0.04) + 0.02 * Math.max(0, 1.4 - y);
  return [out * Math.sin(angle), y, -out * Math.cos(angle) + 0.005];
}

export const JOINTS: readonly Joint[] = [...BODY_JOINTS, ...HAIR.flatMap(({ joints }) => joints)];
