// types.ts: what the launcher under a rifle's barrel consists of and can be loaded with, and how its round flies.

import type { BufferGeometry, Mesh, Object3D, Vector3 } from 'three';
import { G } from '../../core/gravity';

export const GL_TYPES = ['he', 'flash', 'custom'] as const;
export type GlType = (typeof GL_TYPES)[number];

export const GL_V = 76; // m/s

/** Rad by which the barrel must be raised to reach R m over level ground: the sight reckons so on every planet. */
export const elev = (R: number): number => 0.5 * Math.asin(Math.min(1, (G * R) / GL_V ** 2));

export const ZERO = 25; // m at which it hits what the sight's tip covers

/** What moves, and the places that others ask for. */
export interface UglParts {
  kind: string;
  latch: Object3D;
  barrel: Object3D;
  home: number; // m along Z, of the closed barrel
  round: Object3D; // case and projectile
  proj: Mesh;
  projGeos: Readonly<Record<string, BufferGeometry>>; // by type
  rear: Object3D; // leaves of the sight
  front: Object3D;
  breech: number; // m along Z
  cy: number; // m, the barrel's axis
  muzzle: Vector3;
  eye: Vector3; // middle of the rear aperture
  back: number; // m from there to the eye
}

/** The reload, as shares of its length. */
export const RL = {
  latch: [0.08, 0.1],
  open: [0.14, 0.26],
  drop: 0.29,
  up: [0.36, 0.6],
  push: [0.62, 0.71],
  close: [0.75, 0.83],
  loaded: 0.84,
} as const;

export const RELOAD = 2.6; // s
