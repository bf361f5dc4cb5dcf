// pistol-stand-in.ts: a plain pistol in other people's hands, until the player's model has arrived.

import type { Object3D } from 'three';
import { Kit } from '../../world/kit';

/**
 * Builds a small pistol out of a few coloured boxes that share one roughness and metalness. Its
 * front lies towards -z, the way reflexShot in reflex-shots.ts fires: built the other way round,
 * it would seem to shoot backwards.
 */
const SLIDE = 0x26282b;
const FRAME = 0x1c1d1f;
const DARK = 0x111214;

export function pistolModel(): Object3D {
  return new Kit()
    .rbox(0.025, 0.03, 0.185, 0.004, SLIDE, 0, 0.032, -0.048)
    .rbox(0.022, 0.016, 0.12, 0.003, FRAME, 0, 0.011, -0.075)
    .rbox(0.028, 0.105, 0.05, 0.008, FRAME, 0, -0.042, 0.018, 0.3)
    .rbox(0.016, 0.012, 0.045, 0.003, FRAME, 0, -0.008, -0.03)
    .box(0.004, 0.014, 0.004, DARK, 0, -0.002, -0.022)
    .box(0.006, 0.006, 0.006, DARK, 0, 0.05, -0.135)
    .box(0.018, 0.006, 0.006, DARK, 0, 0.05, 0.035)
    .mesh({ roughness: 0.55, metalness: 0.3 });
}
