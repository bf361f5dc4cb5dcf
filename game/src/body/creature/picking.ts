// picking.ts: where a ray first meets a body.

import type { Vector3 } from 'three';
import type { Particle } from '../shape/body-def';
import type { Creature } from './creature';

export interface Pick {
  t: number; // m
  particle: Particle;
}

export function pick(_c: Creature, _o: Vector3, _d: Vector3, _maxT: number): Pick | null {
  return null;
}
