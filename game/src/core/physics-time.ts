// physics-time.ts: how much of a frame bodies and vehicles live through.

import { S } from './settings';

/** s of a frame of dt seconds. A slow machine's physics do only so many steps in one, and what lies beyond is dropped. */
export const physicsTime = (dt: number): number => Math.min(dt, S.sim.maxSubsteps / S.sim.physicsHz);
