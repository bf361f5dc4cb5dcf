// burning.ts: fire on a body.

import type { Particle } from '../shape/body-def';
import type { Creature } from './creature';

export function ignite(_c: Creature, _i: Particle, _fuel: number): void {}
export function tickBurn(_c: Creature, _dt: number): void {}
export function burnPhysio(_c: Creature): void {}
export function deepBurn(_c: Creature, _tot: number): void {}
