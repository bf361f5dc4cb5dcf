// panes.ts: the windows' glass: a scratch pane inside, a fail-safe pane behind it, and the outer one that bears the load.

import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';
import type { Pane } from '../records';

const LAYERS = [AB.CZ + 0.012, AB.CZ + 0.08, AB.SKIN - 0.012]; // |z| of a cabin window's
const EDGE = 0.006; // m from a face of the cockpit's glass to its first layer

export function layerC({ kind, sgn, inner, outer }: Pane, L: number): number {
  if (kind === 'win') return sgn * LAYERS[L];
  return inner + sgn * (EDGE + (L * (Math.abs(outer - inner) - 2 * EDGE)) / 2);
}

export function buildWindows(_a: Airbus): void {}

export function paneSync(_a: Airbus): void {}
